// One of the packs in PettyWnd that can be had so many times a day, for real money or free. It shows up to
// two things that are inside.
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
    engine::Event<int> bought; // its button was pressed; gives the pack's id
    // The player wants to know what a chest holds; gives the chest's id, and the cell that was touched.
    engine::Event<int, engine::Object*> chestAsked;

    void RefreshItem(const LimitedPackData& pack);

private:
    void ShowPrice(const LimitedPackData& pack);
    // ---- the two places for what is inside, 0 and 1
    UICommonItemView_S& Cell(std::size_t place) const { return place == 0 ? *itemLeft : *itemRight; }
    void ShowThing(std::size_t place);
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
    int id = 0;                   // of the pack
    std::vector<PackData> things; // that are inside
};

}
