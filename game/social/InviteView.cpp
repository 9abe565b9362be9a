// The tab of invitations in SocialWindow: ways to bring others into the game, and the rewards for those who
// came.
#include "common/tables/GlobalConfigData.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Text.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/api/InviteRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/settings/WebAddresses.h"
#include "game/core/signal/Money.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FacebookHelper.h"
#include "game/data/managers/InviteManager.h"
#include "game/data/managers/WeChatManager.h"
#include "game/net/Session.h"
#include "game/social/NetworkView.h"
#include "game/social/PageRequests.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/BaseView.h"

using namespace engine;

namespace game {

namespace {

bool IsSignedIn(ELoginType type) { return Player().loginType == type; }

// The player's name for an invitation that is pasted into a terminal: signs that could mean something there
// are replaced by wide ones, which look alike. Unicode has these in the same order.
std::string Harmless(const std::string& name) {
    constexpr std::u16string_view kHarmlessSigns = u".-_";
    std::u16string signs = ToUtf16(name);
    for (char16_t& sign : signs) {
        const bool isSign = sign < 0x80 && std::ispunct(sign);
        if (isSign && kHarmlessSigns.find(sign) == kHarmlessSigns.npos) sign = char16_t(sign - u'!' + u'！');
    }
    return ToUtf8(signs);
}

}

class InviteView final : public BaseView {
public:
    void OnCreate() override { account->linked.Connect(this, &InviteView::RefreshView); }
    void RefreshView() override {
        const InviteData& invitations = Module<InviteManager>::Instance()->data;
        account->Refresh();
        for (auto* cash : {&inviteCash, &rewardCash})
            (*cash)->SetText(GameUtil::GetCountString(invitations.cash));
        ShowLinkingChest();
        inviteText->SetText(LocalizeKey::Format("friend_invite_cash", invitations.cash));
        code->Owner().SetActive(invitations.inviteCodeSwith);
        code->SetText(LocalizeKey::Format("friend_invite_own", Module<InviteManager>::Instance()->Code()));
        reward->SetActive(invitations.num > 0);
        rewards->SetText(GameUtil::GetCountString(invitations.num));
    }

private:
    // Guests get a chest for linking their account to a social network.
    void ShowLinkingChest() {
        const bool isGuest = !IsSignedIn(ELoginType::Facebook) && !IsSignedIn(ELoginType::WeChat);
        const auto* box = FindRow<BoxData>(Tables().GlobalConfig()->bindFbBoxId);
        const bool isOffered = isGuest && box && FacebookHelper::isSupported();
        linkingChest->Owner().SetActive(isOffered);
        if (!isOffered) return;
        const auto& bonus = Bonus().bonusInfo;
        const bool isOpen = bonus && bonus->bindFacebookRewarded;
        linkingPicture->SetSprite(GameResManager::GetChestIcon(isOpen ? box->boxOpenRes : box->box_res));
    }
    void OnLinkingChest() {
        constexpr bool kIsForLinking = true; // rather than for a video
        UIManager::Instance().ShowPopupWindow(EWindow::BonusVideoChestPopup, ShowOption::Data(kIsForLinking));
    }

    void OnInvite() {
        if (IsSignedIn(ELoginType::Facebook)) return FacebookHelper::ShareFriends();
        if (IsSignedIn(ELoginType::WeChat)) return WeChatManager::Share();
        if (Session::named.empty())
            ShareInvitation();
        else
            ShareInvitationToServer();
    }
    void ShareInvitation() {
        std::string text = LocalizeKey::Get("share_invite");
        const InviteManager& invitations = *Module<InviteManager>::Instance();
        if (invitations.data.inviteCodeSwith)
            text += ' ' + LocalizeKey::Format("friend_invite_code", invitations.Code());
        GameUtil::ShareLink(text, WebAddresses::deepLink.empty() ? "" : FacebookHelper::FriendLink());
    }
    // The player has named a server by its address. Friends have to do the same, and the text says how.
    void ShareInvitationToServer() {
        const std::string name = Harmless(PlayerName(Player().GetPlayerInfo()));
        const std::string id = InviteManager::IfPlain(Player().userId);
        GameUtil::ShareLink(LocalizeKey::Format("share_invite_server", Session::named, name, id,
                                                Module<InviteManager>::Instance()->Code()),
                            "");
    }

    void OnExplain() { UIManager::Instance().ShowBubblePopupWindow(*explanation); }

    void OnCollect() {
        RequestFor(
            *this, [](auto reply) { return NetworkManager::GetInviteAwardRequest(std::move(reply)); },
            [this](const std::vector<RewardItem>& items) { OnCollected(items); },
            {.answer = GameUtil::IfRefused([] { NetworkManager::InviteRefreshRequest({}); })});
    }
    void OnCollected(const std::vector<RewardItem>& items) {
        UIManager::Instance().ShowReward(items, {});
        RaiseMoneyChanged();
        SignalMgr::Raise<EGameEvent::InviteRefresh>(); // red dots count the rewards
    }

    Part<NetworkView> account{this, "account"};
    Part<Button> invite{this, "invite", &InviteView::OnInvite},
        explain{this, "explain", &InviteView::OnExplain}, collect{this, "collect", &InviteView::OnCollect},
        linkingChest{this, "linkingChest", &InviteView::OnLinkingChest};
    Part<Image> linkingPicture{this, "linkingChest/chest"};
    Part<engine::Text> code{this, "code"}, inviteText{this, "inviteText"}, inviteCash{this, "inviteCash"},
        rewardCash{this, "rewardCash"}, rewards{this, "rewards"};
    Part<> reward{this, "reward"};
    Part<BubblePopupWindow> explanation{this, "explanation"};
};
REGISTER_COMPONENT(InviteView)

}
