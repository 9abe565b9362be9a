// The tab of friends in SocialWindow: who asks to become a friend, the player's friends, the best first, and
// a search for other players. Friends can send each other a gift a day.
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
#include "game/social/FriendItems.h"
#include "game/social/NetworkView.h"
#include "game/social/PageRequests.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/BaseView.h"
#include "game/ui/framework/widgets/ListView.h"

using namespace engine;

namespace game {

struct FriendRow {
    PlayerInfo person;
    bool asks = false; // to become a friend
};

namespace {

// First some requests, then all friends, the best first, then the other requests. So friends stay in reach,
// however many requests there are.
std::vector<FriendRow> FriendRows() {
    constexpr std::size_t kMostRequestsAbove = 3;
    std::vector<PlayerInfo> friends = Friends().friendList;
    std::ranges::sort(friends, {},
                      [](const PlayerInfo& person) { return std::pair(-person.eloScore, person.userId); });
    const std::span<const PlayerInfo> requests = Friends().requestPlayerList;
    const std::size_t above = std::min(requests.size(), kMostRequestsAbove);
    std::vector<FriendRow> rows;
    for (const PlayerInfo& person : requests.first(above)) rows.push_back({person, true});
    for (const PlayerInfo& person : friends) rows.push_back({person});
    for (const PlayerInfo& person : requests.subspan(above)) rows.push_back({person, true});
    return rows;
}

// For RequestFailure::answer. Whoever isn't a friend any more leaves the list.
bool AnswerGift(EErrorCode code) {
    if (code == EErrorCode::Unfriended) NetworkManager::FriendListRequest({});
    return false; // the player is told as always
}

}

class FriendView final : public BaseView {
public:
    void OnCreate() override {
        search->validate = GameUtil::WithoutSurrogates;
        search->submitted.Connect(this, &FriendView::OnSearch);
        network->linked.Connect(this, &FriendView::RefreshView);
        const auto show = [this](PlayerItemView& row, int index) {
            row.SetData(rows[std::size_t(index)].person);
        };
        const auto hear = [this](FriendInfoItemView& row, FriendAction action) { OnFriend(row, action); };
        list->AddKind<RequestFriendItemView>("Cell/FriendRequest", show);
        list->AddKind<FriendInfoItemView>("Cell/Friend", show, hear);
        list->kindOf = [this](int row) { return rows[std::size_t(row)].asks ? 0 : 1; }; // as added above
        results->AddKind<SearchFriendItemView>(
            "Cell/FoundPlayer", [this](auto& row, int index) { row.SetData(found[std::size_t(index)]); });
    }

    void RefreshView() override {
        rows = FriendRows();
        list->Show(int(rows.size()), ListView::Place::Kept);
        empty->SetActive(rows.empty() && Friends().areKnown);
        network->Refresh();
        ShowSummary();
        results->Show(int(found.size()), ListView::Place::Kept);
    }
    void Dispose() override { resultPanel->SetActive(false); }

private:
    void ShowSummary() {
        const auto& friends = Friends().friendList;
        const InviteManager& gifts = *Module<InviteManager>::Instance();
        const bool hasGifts = gifts.WaitingGifts() > 0;
        summary->SetActive(!resultPanel->IsActiveSelf() && (!rows.empty() || hasGifts));
        number->SetText(LocalizeKey::Format("friend_num", friends.size(), Friends().maxFriendNum));
        giftsLeft->SetText(LocalizeKey::Format("club_gift_available", gifts.WaitingGifts()));
        giveAll->Owner().SetActive(!friends.empty() || hasGifts);
        const bool isAllDone = gifts.IsAllPresented(friends);
        giveAll->SetInteractable(!isAllDone);
        NeedInside<engine::Text>(giveAll->Owner())
            .SetKey(isAllDone ? "friend_gifts_done" : "friend_gifts_all");
    }

    // ---- a friend's row was pressed

    void OnFriend(const FriendInfoItemView& row, FriendAction action) {
        switch (action) {
        case FriendAction::Menu:
            return OpenMenu(row);
        case FriendAction::Give:
            return SendGift(EFrendAwardType::Present, row.Shown().userId);
        case FriendAction::Receive:
            return SendGift(EFrendAwardType::Receive, row.Shown().userId);
        }
    }

    void OpenMenu(const FriendInfoItemView& row) {
        menu->SetData(row.Shown());
        UIManager::Instance().ShowBubblePopupWindow(*menu, [&] { // called at once
            constexpr float kBesideName = 250;
            Object& bubble = menu->Owner();
            const Object& page = *bubble.Parent();
            const float y = std::max(page.ToLocal(row.Owner().Position()).y, page.rect->LocalRect().Min().y);
            bubble.SetLocalPosition({kBesideName, y, 0});
        });
    }

    // ---- gifts

    void SendGift(EFrendAwardType type, const std::string& userId) {
        RequestFor(
            *this, [=](auto reply) { return NetworkManager::SendInviteInfoRequest(type, userId, reply); },
            [this, type](const std::vector<RewardItem>& items) { OnGift(type, items); },
            {.answer = AnswerGift});
    }
    void OnGiveAll() { SendGift(EFrendAwardType::All, ""); }
    void OnGift(EFrendAwardType type, const std::vector<RewardItem>& items) {
        if (!items.empty()) {
            UIManager::Instance().ShowReward(items, {});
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
        RequestFor(
            *this, [=](auto reply) { return NetworkManager::SearchPlayer(name, reply); },
            [=, this](const std::vector<PlayerInfo>& players) { OnFound(name, players); },
            {.isVital = false});
    }
    void OnFound(const std::string& name, const std::vector<PlayerInfo>& players) {
        if (players.empty()) return Tip(LocalizeKey::playerDontExist());
        searched->SetText(EscapeMarkup(name));
        found = players;
        resultPanel->SetActive(true);
        results->Show(int(found.size()));
        ShowSummary();
    }
    void OnCloseSearch() {
        resultPanel->SetActive(false);
        RefreshView();
    }

    std::vector<FriendRow> rows;   // as they are listed
    std::vector<PlayerInfo> found; // by the last search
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
