// The lobby's button for the treasure hunts, which are there at times: what can be won, and for how long.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/tween/Tween.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/showcase/ShowcaseView.h"

namespace game {

class ActivityCell final : public View {
public:
    void OnCreate() override;
    void Refresh(); // with what ActivityManager knows now; hides the button when there is no hunt
    void SetPaused(bool isPaused);

private:
    void SwellName();
    void OnClick();

    engine::Tween swelling; // of the name
    Part<engine::Text> name{this, "label"};
    Part<engine::Image> prize{this, "icon"};
    Part<ShowcaseView> ball{this, "ball"}; // in place of `prize`, if that is a ball
    Part<CountdownLabel> time{this, "time"};
    Part<engine::Button> button{this, ".", &ActivityCell::OnClick};
};

}
