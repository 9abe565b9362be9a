// Offers one package of the shop. It opens by itself in the lobby, for one new package after another.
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
            Shop().MarkPackageChecked(uuid);
        }
        // This package, or any other one, was bought, or its time is over.
        packageChanged = SignalMgr::Subscribe<EGameEvent::ShopPackageChanged>([this] { Close(); });
        gotShopInfo = SignalMgr::Subscribe<EGameEvent::OnGetShopInfo>([this] {
            if (!Shop().GetShopPackage(uuid)) Close();
        });
    }
    void OnLeaveBegin() override {
        packageChanged.Reset();
        gotShopInfo.Reset();
    }
    void OnLeaveEnd() override {
        if (continueCheck) UIManager::Instance().OfferNext([](UIManager&) { CheckDisplayPackage(false); });
    }

    Part<PackageGenerator> packageGenerator{this, "package"};
    std::string uuid;           // of the package; it stays when the popup comes back, which is without data
    bool continueCheck = false; // whether the next new package follows this one
    engine::Connection packageChanged, gotShopInfo;
};

REGISTER_WINDOW(PackagePopup, PackagePopup, Popup, "Popup/PackagePopup", "礼包弹窗界面")

}

}
