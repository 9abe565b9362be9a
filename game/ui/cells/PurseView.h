// The player's coins or cash, with a way to more. It counts to a new amount by itself.
#pragma once
#include "common/records/Enums.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/View.h"

namespace game {

class PurseView final : public View {
public:
    void Update(bool instant); // to what the player has now: at once, or by counting
    // Shows what the player has for such prices, and nothing for those in real money.
    void ShowFor(CostType price);

    COMPONENT_FIELDS()
    void OnCreate() override;
    void OnUpdate() override;

private:
    CurrencyType Currency() const { return isCash ? CurrencyType::Cash : CurrencyType::Coin; }
    void Show();
    void OnMore();

    bool isCash = false;          // else coins
    double shown = 0, target = 0; // it counts from one to the other
    double speed = 0;             // a second
    Subscriptions subscriptions;
    Part<engine::Text> value{this, "value"};
    Part<engine::Image> icon{this, "icon"};
    Part<engine::Button> more{this, ".", &PurseView::OnMore};
};

}
