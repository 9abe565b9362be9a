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

void NetworkView::Refresh() {
    const bool hasWeChat = LoginController::IsSupport(ELoginType::WeChat);
    const ELoginType type = Player().loginType;
    Owner().SetActive(FacebookHelper::isSupported() || hasWeChat);
    if (hasWeChat)
        label->SetKey(type == ELoginType::WeChat ? LocalizeKey::WECHAT_SHARE : "setting_login_wechat");
    else if (type == ELoginType::Facebook)
        label->SetKey("friend_invite_fb");
    else
        label->SetKey(Player().facebookId.empty() ? "bind_facebook" : LocalizeKey::FB_NEW_LOGIN);
}

void NetworkView::OnClick() {
    const ELoginType type = Player().loginType;
    if (LoginController::IsSupport(ELoginType::WeChat)) {
        if (type == ELoginType::WeChat) return WeChatManager::Share();
        Preferences::defaultLoginType = ELoginType::WeChat;
        return GameFramework::ReloadGame();
    }
    if (type == ELoginType::Facebook)
        return FacebookHelper::InviteFriends(Guarded(this, &NetworkView::OnInvited));
    BindAccount(ELoginType::Facebook, Guarded(this, [this] { linked.Raise(); }));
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
