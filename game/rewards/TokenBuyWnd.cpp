// Sells the season pass for real money. It shows the best things that buyers get.
#include "common/tables/RewardTables.h"
#include "common/tables/ShopTables.h"
#include "engine/scene/Layout.h"
#include "game/api/SeasonPassRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/TokenManager.h"
#include "game/ui/actions/Delivery.h"
#include "game/ui/actions/IAPManager.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICostButton.h"

using namespace engine;

namespace game {

namespace {

bool BringsPins(const PlacardData& level) {
    if (level.payRewardType != ETokenItemType::Equip) return false;
    const auto* row = FindRow<EquipmentData>(level.payRewardId);
    return row && row->equipType == EquipType::Pin;
}

// Adds so many things of this type, from the last levels: these bring the best. Only balls count as Equip.
void AddBest(ETokenItemType type, int count, std::vector<Item>& things) {
    const auto& levels = Tables().GetAllData<PlacardData>();
    for (auto level = levels.rbegin(); level != levels.rend() && count > 0; ++level) {
        if (level->payRewardType != type || BringsPins(*level)) continue;
        static_assert(int(ETokenItemType::Equip) == int(EItemType::Equip) &&
                      int(ETokenItemType::Material) == int(EItemType::Material) &&
                      int(ETokenItemType::Fragment) == int(EItemType::Fragment));
        things.push_back({level->payRewardId, EItemType(type), level->payRewardNum});
        count--;
    }
}

std::vector<Item> BestThings() {
    std::vector<Item> things;
    AddBest(ETokenItemType::Equip, 2, things);
    AddBest(ETokenItemType::Material, 1, things);
    AddBest(ETokenItemType::Fragment, 1, things);
    return things;
}

}

class TokenBuyWnd final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::TokenWnd;
    static void FillSample() { Pass().TokenBuy = false; }

private:
    void OnEnterBegin(const std::any&) override {
        const std::size_t levels = Tables().GetAllData<PlacardData>().size();
        txtLevels->SetText(LocalizeKey::Format("token_level_reward", levels));
        const auto things = BestThings();
        const auto cells = best->AllInChildren<EquipItemView>(true);
        for (std::size_t i = 0; i < cells.size(); i++) {
            cells[i]->Owner().SetActive(i < things.size());
            if (i < things.size()) cells[i]->SetNewItem(things[i]);
        }
        RefreshView();
        // The pass may arrive some time after it was paid, or be bought on another device.
        refreshed = SignalMgr::Subscribe<EGameEvent::TokenRefresh>(this, &TokenBuyWnd::RefreshView);
    }
    void OnLeaveBegin() override { refreshed.Reset(); }

    void RefreshView() {
        const bool isBought = Pass().TokenBuy;
        ApplyStyle(Owner(), isBought ? "pass-bought" : "pass-for-sale");
        btnBuy->button->SetInteractable(!isBought);
        btnBuy->Sell({.type = CostType::CP, .id = kSeasonPassProduct}, LocalizeKey::Get("season_token"),
                     [this] { OnBuy(); });
    }

    void OnBuy() {
        GAHelper::DesignEvent("click_seasontoken");
        IAPManager::Instance().PurchaseTokenCash(kSeasonPassProduct,
                                                 Guarded(this, &TokenBuyWnd::OnGetTokenCurrency));
    }
    void OnGetTokenCurrency(EErrorCode code, const std::optional<PurchaseVerifyResponse>& reply) {
        if (!CheckPayment(code) || !reply) return;
        SendWithRetry([self = Handle(*this)] { return bool(self); }, &NetworkManager::TokenRefreshRequest,
                      [this] { OnRefreshed(); });
    }
    void OnRefreshed() {
        UIManager::Instance().ShowTip(LocalizeKey::Get("token_purchase_success"), true);
        SignalMgr::Raise<EGameEvent::TokenRefresh>();
    }

    engine::Connection refreshed;
    Part<Text> txtLevels{this, "levels"};
    Part<> best{this, "best"};
    Part<UICostButton> btnBuy{this, "buy"};
};
REGISTER_WINDOW(TokenBuyWnd, TokenBuyWnd, Popup, "Popup/TokenBuyWnd", "令牌购买界面")

}
