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

NetworkView::Use NetworkView::UseNow() {
    const ELoginType type = Player().loginType;
    if (LoginController::IsSupport(ELoginType::WeChat)) {
        const auto signIn = [] {
            Preferences::defaultLoginType = ELoginType::WeChat;
            GameFramework::ReloadGame();
        };
        if (type != ELoginType::WeChat) return {"setting_login_wechat", signIn};
        return {LocalizeKey::WECHAT_SHARE, [] { WeChatManager::Share(); }};
    }
    const auto invite = [this] { FacebookHelper::InviteFriends(Guarded(this, &NetworkView::OnInvited)); };
    if (type == ELoginType::Facebook) return {"friend_invite_fb", invite};
    return {Player().facebookId.empty() ? "bind_facebook" : LocalizeKey::FB_NEW_LOGIN,
            [this] { BindAccount(ELoginType::Facebook, Guarded(this, [this] { linked.Raise(); })); }};
}

void NetworkView::Refresh() {
    Owner().SetActive(FacebookHelper::isSupported() || LoginController::IsSupport(ELoginType::WeChat));
    label->SetKey(UseNow().label);
}

void NetworkView::OnClick() { UseNow().act(); }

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
