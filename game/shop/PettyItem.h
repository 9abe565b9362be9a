// One of the packs that can be had so many times a day.
#pragma once
#include "engine/canvas/Image.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/RedDotControl.h"
#include "game/ui/framework/widgets/UICommonItemView_S.h"
#include "game/ui/framework/widgets/UICostButton.h"

namespace game {

struct LimitedPackData;
struct PackData;

class PettyItem final : public View {
public:
    engine::Event<int> bought;                      // the pack's id, when its button is pressed
    engine::Event<int, engine::Object*> chestAsked; // what is in this chest, beside its cell

    void RefreshItem(const LimitedPackData& pack);

private:
    void ShowThing(std::size_t place);
    void ShowPrice(const LimitedPackData& pack);
    void OnThing(std::size_t place);
    void OnFirst() { OnThing(0); }
    void OnSecond() { OnThing(1); }

    Part<engine::Text> txtState{this, "left"}, txtTip{this, "soldOut"}, txtDiscount{this, "discount"};
    Part<> discount{this, "discount"};
    Part<UICommonItemView_S> itemLeft{this, "first"}, itemRight{this, "second"};
    Part<engine::Button> leftBtn{this, "first", &PettyItem::OnFirst},
        rightBtn{this, "second", &PettyItem::OnSecond};
    Part<engine::Image> imgIcon{this, "picture"};
    Part<UICostButton> buy{this, "buy"};
    Part<RedDotControl> redDot{this, "dot"};
    int id = 0;
    std::vector<PackData> things;
};

}
