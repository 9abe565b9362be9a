// The red dot that says that something is new or waits for the player, with a number if there is one.
#pragma once
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class RedDotControl final : public View {
public:
    void Show(int num = 0);  // 0 or less: without a number
    void ShowCount(int num); // 0 or less: hides it
    void ShowIf(bool isNew); // without a number; false hides it
    void Hide() { Owner().SetActive(false); }
    bool HasShow() const { return Owner().IsActiveSelf(); }

private:
    Part<engine::Text> dotNum{this, "count"};
};

}
