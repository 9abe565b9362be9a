// The part of BonusWheelDataKeeper that shows what falls from the sky.
#include "game/api/BonusRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"

namespace game {

void BonusWheelDataKeeper::CheckSyncSkyFallPackage() {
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
