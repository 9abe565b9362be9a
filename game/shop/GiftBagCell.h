// A gift bag as a page of GiftBagWnd: what is in it, and a button to buy it. Bags can hold a ball or a chest,
// and each layout only has the parts for what its bag holds. Only the page in the middle shows its ball in
// 3D, since there is one stage for all balls.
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
    engine::Event<ShopPackage> BuyItem; // the button was pressed

    void SetData(const GiftBagItem& data);
    void Show(); // puts the bag's ball, if it has one, on the stage
    void HideBall();

private:
    void DescribeBall(const EquipmentData& row, int count);

    const EquipmentData* shownBall = nullptr;

    Part<engine::Text> txtTitle{this, "title"}, txtCoinCount{this, "coin"}, txtDiscount{this, "discount"};
    Part<UICostButton> price{this, "buy"};
    Part<> time{this, "time", Optional};
    Part<CountdownLabel> txtCountDown{this, "time", Optional};
    Part<engine::Text> txtBillCount{this, "cash", Optional};

    // ---- for a chest: a layout has both or none
    Part<engine::Image> chestIcon{this, "chest/icon", Optional};
    Part<engine::Text> chestCount{this, "chest/number", Optional};

    // ---- for a ball: a layout has all of them or none
    Part<ShowcaseView> ball{this, "ball", Optional};
    Part<> coinLine{this, "coins", Optional};
    Part<engine::Image> imgQuality{this, "quality", Optional};
    Part<engine::Text> txtRewardCount{this, "ballCount", Optional},
        txtEquipName{this, "attributes/name", Optional}, txtQuality{this, "quality", Optional},
        txtVigor{this, "speed/value", Optional}, txtDiameter{this, "size/value", Optional},
        txtWeight{this, "weight/value", Optional}, txtGuide{this, "trail/value", Optional},
        txtCoinExta{this, "coins/value", Optional};
};

}
