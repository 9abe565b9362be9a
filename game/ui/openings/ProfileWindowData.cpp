/*
 * Fetches a player's record and opens the profile popup from the answer; an empty answer leads to
 * the common network error instead.
 */
#include "game/ui/openings/ProfileWindowData.h"

#include "game/api/ProfileRoutes.h"
#include "game/ui/framework/NetworkErrors.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"

namespace game {

void ShowProfile(const std::string& userId) {
    // Keeps its own copy of the id, as the request may outlive the caller's string.
    const auto ask = [userId](auto reply) { return NetworkManager::ViewPlayerInfo(userId, reply); };
    const auto show = [](const std::optional<ViewPlayerInfoResponse>& player) {
        if (!player) return GameUtil::CommonNetworkErrorOK(EErrorCode::NullResponseData, {}, "");
        UIManager::Instance().ShowPopupWindow(EWindow::Profile, {ProfileWindowData{*player}});
    };
    SendWithRetry([] { return true; }, ask, show);
}

}
