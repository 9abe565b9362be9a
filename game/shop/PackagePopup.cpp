// One package on its own. The lobby shows those that are new one after another.
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/shop/PackageGenerator.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/ShopWindowData.h"

namespace game {

namespace {

class PackagePopup final : public WindowBase {
public:
    static PackagePopupWindowData Sample() {
        return {{.uuid = "sample", .id = 3, .timeRemain = 2 * 24 * 3600 + 11 * 3600 + 600, .buyCount = 1}};
    }

private:
    void OnEnterBegin(const std::any& data) override {
        if (auto* opened = OpenedWith<PackagePopupWindowData>(data)) {
            continueCheck = opened->continueCheck;
            uuid = opened->package.uuid;
            packageGenerator->SetDataByItems(opened->package);
            Module<ShopDataKeeper>::Instance()->MarkPackageChecked(uuid);
        }
        changed = SignalMgr::Subscribe<EGameEvent::ShopPackageChanged>([this] { Close(); });
        told = SignalMgr::Subscribe<EGameEvent::OnGetShopInfo>([this] {
            if (!Module<ShopDataKeeper>::Instance()->GetShopPackage(uuid)) Close();
        });
    }
    void OnLeaveBegin() override {
        changed.Reset();
        told.Reset();
    }
    void OnLeaveEnd() override {
        if (continueCheck) UIManager::Instance().OfferNext([](UIManager&) { CheckDisplayPackage(false); });
    }

    Part<PackageGenerator> packageGenerator{this, "package"};
    std::string uuid; // of the package
    bool continueCheck = false;
    engine::Connection changed, told;
};

REGISTER_WINDOW(PackagePopup, PackagePopup, Popup, "Popup/PackagePopup", "礼包弹窗界面")

}

}
