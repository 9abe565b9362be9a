// Offers the chest that falls from the sky in the lobby. These functions of BonusWheelDataKeeper stand here
// and not beside its header, since they open a window.
#include "common/tables/GlobalConfigData.h"
#include "game/api/BonusRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"

namespace game {

void BonusWheelDataKeeper::CheckSyncSkyFallPackage() {
    // The server gives one a day as soon as it is asked, so it is only asked for players who could open it.
    const bool canPay = Player().cash >= RowOf<GlobalConfigData>(0).skyfallCashCost;
    if (!canPay && !RewardVideo::AreThere()) return;
    if (GuideManager::guiding() || !UserFeatureManager::Instance().TryToUnlock(Features::SkyDropGift)) return;
    NetworkManager::RequestSkyFallPackageInfo(
        engine::Guarded(this, &BonusWheelDataKeeper::OnGetSkyFallPackageInfo));
}

void BonusWheelDataKeeper::OnGetSkyFallPackageInfo(EErrorCode code, const std::string& info) {
    if (code != EErrorCode::None)
        return GameLog::LogErrorFormat("Get sky fall package error {0}\n{1}", int(code), info);
    UIManager::Instance().OfferInLobby([keeper = engine::Handle(*this)](UIManager& ui) {
        if (keeper && keeper->HasSkyFallPackage()) ui.ShowPopupWindow(EWindow::SkyFallPackage);
    });
}

}
