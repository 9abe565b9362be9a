// What ShopWindow sells besides chests and packages: bundles of coins and cash, and materials. Each view
// shows one offer, and keeps it for good.
#pragma once
#include "common/records/ErrorCode.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "game/ui/cells/MaterialPurchase.h"

namespace game {

struct PurchaseVerifyResponse;

class ShopCurrencyItemView final : public View {
public:
    void SetData(const ShopData& row);
    void RefreshView(); // only after SetData

private:
    void Buy(const ShopData& sold);
    void OnBought(const ShopData& sold); // for cash
    void OnPaid(EErrorCode code, const std::optional<PurchaseVerifyResponse>& delivery);

    Part<engine::Text> numTxt{this, "number"}, additionTxt{this, "caption"};
    Part<engine::Image> icon{this, "icon"};
    Part<> hotGo{this, "hot"}, discountGo{this, "more"};
    Part<UICostButton> costBtn{this, "buy"};
    const ShopData* config = nullptr;
};

class ShopMaterialItemView final : public View {
public:
    void OnCreate() override;
    void SetData(const ShopData& row);
    void Begin() { purchase->Begin(); } // chooses one again, as when the shop opens
    void RefreshView();                 // only after SetData

private:
    Part<engine::Text> nameTxt{this, "name"}, description{this, "description"}, letter{this, "crest/letter"};
    Part<engine::Image> icon{this, "icon"}, backgroundImg{this, "card"}, qualityCardImg{this, "crest"};
    Part<> hotGo{this, "hot"}, buy{this, "purchase/buy"};
    Part<MaterialPurchase> purchase{this, "purchase"};
    const ShopData* config = nullptr;
};

}
