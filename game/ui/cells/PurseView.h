// What the player has of coins or cash, with a way to more. It counts up or down to a new amount by itself.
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
    void Follow(bool instant);    // to what the player has now
    void ShowFor(CostType price); // hidden for real money

    COMPONENT_FIELDS()
    void OnCreate() override;
    void OnUpdate() override;

private:
    void Show();
    void OnMore();

    bool isCash = false;                     // else coins
    double shown = 0, target = 0, speed = 0; // a second
    Subscriptions subscriptions;
    Part<engine::Text> value{this, "value"};
    Part<engine::Image> icon{this, "icon"};
    Part<engine::Button> more{this, ".", &PurseView::OnMore};
};

}
