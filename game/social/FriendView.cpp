#include "common/records/InviteRecords.h"
#include "engine/canvas/InputField.h"
#include "engine/text/Markup.h"
#include "game/api/FriendRoutes.h"
#include "game/api/InviteRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/managers/InviteManager.h"
#include "game/social/ClubActions.h"
#include "game/social/FriendItems.h"
#include "game/social/NetworkView.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/BaseView.h"
#include "game/ui/framework/widgets/ListView.h"

using namespace engine;

namespace game {

namespace {

// So that friends stay in reach, most of a long list of requests lies below them.
struct FriendRow {
    explicit FriendRow(int row) {
        constexpr std::size_t kMostAbove = 3;
        const auto at = std::size_t(row), above = std::min(Friends().requestPlayerList.size(), kMostAbove),
                   friends = Friends().friendList.size();
        isRequest = at < above || at >= above + friends;
        index = isRequest ? at < above ? at : at - friends : at - above;
    }
    const PlayerInfo& Player() const {
        return (isRequest ? Friends().requestPlayerList : Friends().friendList)[index];
    }

    bool isRequest;
    std::size_t index;
};

bool AnswerGift(EErrorCode code) {
    if (code == EErrorCode::Unfriended) NetworkManager::FriendListRequest({});
    return false;
}

}

// Who asks to become a friend, and the player's friends, the best first; and a search for others.
class FriendView final : public BaseView {
public:
    void OnCreate() override {
        search->validate = GameUtil::WithoutSurrogates;
        search->submitted.Connect(this, &FriendView::OnSearch);
        list->AddKind<RequestFriendItemView>(
            "Cell/FriendRequest", [](auto& row, int index) { row.SetData(FriendRow(index).Player()); });
        const auto showFriend = [](FriendInfoItemView& row, int index) {
            row.SetData(FriendRow(index).Player());
        };
        list->AddKind<FriendInfoItemView>("Cell/Friend", showFriend, [this](auto& row, FriendAction action) {
            if (action == FriendAction::Menu) return OpenMenu(row);
            SendGift(action == FriendAction::Give ? EFrendAwardType::Present : EFrendAwardType::Receive,
                     row.Player().userId);
        });
        network->linked.Connect(this, &FriendView::RefreshView);
        list->kindOf = [](int row) { return FriendRow(row).isRequest ? 0 : 1; };
        results->AddKind<SearchFriendItemView>(
            "Cell/FoundPlayer", [this](auto& row, int index) { row.SetData(found[std::size_t(index)]); });
    }

    void RefreshView() override {
        auto& friends = Friends().friendList;
        std::ranges::sort(friends, [](const PlayerInfo& a, const PlayerInfo& b) {
            return std::pair(-a.eloScore, a.userId) < std::pair(-b.eloScore, b.userId);
        });
        const InviteManager& gifts = *Module<InviteManager>::Instance();
        const int rows = int(friends.size() + Friends().requestPlayerList.size());
        list->Show(rows, ListView::Place::Kept);
        empty->SetActive(rows == 0 && Friends().areKnown);
        network->Refresh();
        summary->SetActive(!resultPanel->IsActiveSelf() && (rows > 0 || gifts.WaitingGifts() > 0));
        number->SetText(LocalizeKey::Format("friend_num", friends.size(), Friends().maxFriendNum));
        giftsLeft->SetText(LocalizeKey::Format("club_gift_available", gifts.WaitingGifts()));
        giveAll->Owner().SetActive(!friends.empty() || gifts.WaitingGifts() > 0);
        const bool isAllDone = gifts.IsAllPresented(friends);
        giveAll->SetInteractable(!isAllDone);
        giveAll->Owner().GetInChildren<engine::Text>()->SetKey(isAllDone ? "friend_gifts_done"
                                                                         : "friend_gifts_all");
        results->Show(int(found.size()), ListView::Place::Kept);
    }
    void Dispose() override { resultPanel->SetActive(false); }

private:
    template <class Send, class Done> void Request(Send send, Done done, RequestFailure failure) {
        auto isSeen = [page = Handle<FriendView>(*this)] { return page && page->IsActive(); };
        SendWithRetry(isSeen, std::move(send), std::move(done), std::move(failure));
    }

    void OpenMenu(FriendInfoItemView& row) {
        menu->SetData(row.Player());
        UIManager::Instance().ShowBubblePopupWindow(*menu, [&] {
            Object& bubble = menu->Owner();
            const Object& page = *bubble.Parent();
            const float y = std::max(page.ToLocal(row.Owner().Position()).y, page.rect->LocalRect().Min().y);
            constexpr float kBesideName = 250;
            bubble.SetLocalPosition({kBesideName, y, 0});
        });
    }

    // ---- gifts

    void SendGift(EFrendAwardType type, const std::string& userId) {
        Request([=](auto reply) { return NetworkManager::SendInviteInfoRequest(type, userId, reply); },
                [this, type](const std::vector<RewardItem>& items) { OnGift(type, items); },
                {.answer = AnswerGift});
    }
    void OnGiveAll() { SendGift(EFrendAwardType::All, ""); }
    void OnGift(EFrendAwardType type, const std::vector<RewardItem>& items) {
        if (!items.empty()) {
            UIManager::Instance().ShowReward(items, {}); // says it all
            RaiseMoneyChanged();
        } else {
            const bool isSent = type == EFrendAwardType::Present || type == EFrendAwardType::All;
            TipTerm(isSent ? "club_success_present" : "receive");
        }
        RefreshView();
    }

    // ---- the search

    void OnSearch() {
        const std::string name(Trim(search->Value()));
        if (name.empty()) return Tip(LocalizeKey::invalidPlayerInput());
        Request([=](auto reply) { return NetworkManager::SearchPlayer(name, reply); },
                [=, this](const std::vector<PlayerInfo>& players) { OnFound(name, players); },
                {.isVital = false});
    }
    void OnFound(const std::string& name, const std::vector<PlayerInfo>& players) {
        if (players.empty()) return Tip(LocalizeKey::playerDontExist());
        searched->SetText(EscapeMarkup(name));
        found = players;
        resultPanel->SetActive(true);
        results->Show(int(found.size()));
        summary->SetActive(false);
    }
    void OnCloseSearch() {
        resultPanel->SetActive(false);
        RefreshView();
    }

    std::vector<PlayerInfo> found;
    Part<ListView> list{this, "list"}, results{this, "found"};
    Part<> empty{this, "empty"}, summary{this, "summary"}, resultPanel{this, "results"};
    Part<engine::Text> number{this, "number"}, giftsLeft{this, "gifts"}, searched{this, "searched"};
    Part<FriendOpBubblePopup> menu{this, "menu"};
    Part<NetworkView> network{this, "network"};
    Part<InputField> search{this, "search"};
    Part<Button> giveAll{this, "giveAll", &FriendView::OnGiveAll},
        searchButton{this, "find", &FriendView::OnSearch},
        closeResults{this, "closeResults", &FriendView::OnCloseSearch};
};
REGISTER_COMPONENT(FriendView)

}
