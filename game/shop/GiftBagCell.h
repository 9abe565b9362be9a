// A gift bag as a page of its window. Only the page in the middle shows its ball: there is one stage for all.
#pragma once
#include "engine/canvas/Image.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/showcase/ShowcaseView.h"

namespace game {

struct EquipmentData;
struct GiftData;

class GiftBagCell final : public View {
public:
    engine::Event<ShopPackage> BuyItem;

    void SetData(const GiftBagItem& data);
    void Show(); // its ball
    void HideBall();

private:
    void ShowBall(const EquipmentData& ball, int count);

    const EquipmentData* shownBall = nullptr;

    Part<engine::Text> txtTitle{this, "title"}, txtCoinCount{this, "coin"}, txtDiscount{this, "discount"};
    Part<UICostButton> price{this, "buy"};
    // What only some bags hold
    Part<> time{this, "time", Optional}, mAttrs{this, "attributes", Optional},
        coinLine{this, "coins", Optional};
    Part<CountdownLabel> txtCountDown{this, "time", Optional};
    Part<ShowcaseView> ball{this, "ball", Optional};
    Part<engine::Image> chestIcon{this, "chest/icon", Optional};
    Part<engine::Text> chestCount{this, "chest/number", Optional}, txtBillCount{this, "cash", Optional};
    Part<engine::Image> imgQuality{this, "quality", Optional};
    Part<engine::Text> txtRewardCount{this, "ballCount", Optional},
        txtEquipName{this, "attributes/name", Optional}, txtQuality{this, "quality", Optional},
        txtVigor{this, "speed/value", Optional}, txtDiameter{this, "size/value", Optional},
        txtWeight{this, "weight/value", Optional}, txtGuide{this, "trail/value", Optional},
        txtCoinExta{this, "coins/value", Optional};
};

}
