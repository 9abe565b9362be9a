#include "game/social/NetworkView.h"

#include "common/records/InviteRecords.h"
#include "game/api/InviteRoutes.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FacebookHelper.h"
#include "game/data/managers/LoginController.h"
#include "game/data/managers/WeChatManager.h"
#include "game/social/PageRequests.h"
#include "game/ui/actions/BindAccount.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(NetworkView)

namespace {

enum class NetworkUse { ShareOnWeChat, SignInToWeChat, InviteFacebookFriends, LinkFacebook };

NetworkUse UseNow() {
    const ELoginType type = Player().loginType;
    if (LoginController::IsSupport(ELoginType::WeChat))
        return type == ELoginType::WeChat ? NetworkUse::ShareOnWeChat : NetworkUse::SignInToWeChat;
    return type == ELoginType::Facebook ? NetworkUse::InviteFacebookFriends : NetworkUse::LinkFacebook;
}

const char* LabelOf(NetworkUse use) {
    switch (use) {
    case NetworkUse::ShareOnWeChat:
        return LocalizeKey::WECHAT_SHARE;
    case NetworkUse::SignInToWeChat:
        return "setting_login_wechat";
    case NetworkUse::InviteFacebookFriends:
        return "friend_invite_fb";
    case NetworkUse::LinkFacebook:
        break;
    }
    return Player().facebookId.empty() ? "bind_facebook" : LocalizeKey::FB_NEW_LOGIN;
}

}

void NetworkView::Refresh() {
    Owner().SetActive(FacebookHelper::isSupported() || LoginController::IsSupport(ELoginType::WeChat));
    label->SetKey(LabelOf(UseNow()));
}

void NetworkView::OnClick() {
    switch (UseNow()) {
    case NetworkUse::ShareOnWeChat:
        return WeChatManager::Share();
    case NetworkUse::SignInToWeChat:
        Preferences::defaultLoginType = ELoginType::WeChat;
        return GameFramework::ReloadGame();
    case NetworkUse::InviteFacebookFriends:
        return FacebookHelper::InviteFriends(Guarded(this, &NetworkView::OnInvited));
    case NetworkUse::LinkFacebook:
        return BindAccount(ELoginType::Facebook, Guarded(this, [this] { linked.Raise(); }));
    }
}

void NetworkView::OnInvited(const std::vector<std::string>& ids) {
    if (ids.empty()) return GameLog::Log("Invite", "Facebook Invite no data");
    GameLog::Log("Invite", "Send facebook Invite");
    RequestFor(
        *this,
        [ids](auto reply) {
            return NetworkManager::InviteFriendRequest(EInviteType::Facebook, ids, std::move(reply));
        },
        [] { TipTerm("friend_invite_success"); }, {.isVital = false});
}

}
