/*
 * Leads through windows step by step: waits for a place, takes its picture, and presses the
 * control that opens the next. Controls are looked up by name in the window in front and again
 * before each press, because windows change in between. A place that isn't reached makes Follow
 * return false, while a control that stays covered throws a Fault past it.
 */
#include "tools/src/journey/Steps.h"

#include "engine/base/Concat.h"
#include "engine/base/Guard.h"
#include "engine/canvas/RectTransform.h"
#include "game/ui/framework/WindowBase.h"
#include "tools/src/Command.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/Hands.h"

using namespace engine;
using namespace game;

Object* FindIn(EWindow place, std::string_view name) {
    WindowBase* window = FrontWindow(place);
    if (!window) return nullptr;
    // The first part of that name wins, so a name that occurs twice gives whichever comes first in
    // this order.
    for (const RectTransform* seen : window->Owner().AllInChildren<RectTransform>(false))
        if (seen->Owner().name == name) return &seen->Owner();
    return nullptr;
}

const Object& NeedIn(EWindow place, std::string_view name) {
    if (const Object* found = FindIn(place, name)) return *found;
    throw Fault(Concat(NameOf(place), " isn't in front, or has no ", name));
}

namespace {

constexpr float kStepSettled = 1; // seconds

// Again as long as rewards lie in front of it: then the touch has closed one.
void PressPastRewards(Stage& stage, const Step& step) {
    constexpr int kMostRewards = 30;
    for (int i = 0; i < kMostRewards; i++) {
        const Object* control = FindIn(step.place, step.control);
        if (!control) return;
        // Asked before the tap, which may close the window and the control with it. With two
        // rewards in front, the first two taps close them and the third, on a free control, ends
        // the loop.
        const bool isFree = IsTouchable(*control);
        stage.Tap(*control);
        if (isFree) return;
        stage.Run(kStepSettled);
    }
    throw Fault(Concat("something covers ", step.control, " for good"));
}

}

bool Follow(Stage& stage, std::initializer_list<Step> way) {
    constexpr float kPatience = 20; // seconds
    for (const Step& step : way) {
        const auto isThere = [&] {
            // Without a control the window is enough; with one, both must be there, as a window
            // can open before its parts do.
            return FrontWindow(step.place) && (!step.control || FindIn(step.place, step.control));
        };
        if (!stage.RunUntil(isThere, kPatience)) {
            const char* missing = step.control ? step.control : "window";
            Fail(stage, Concat(NameOf(step.place), " wasn't reached, or has no ", missing, "."));
            PrintEndOfLog();
            return false;
        }
        stage.TakePictureAfter(kStepSettled, NameOf(step.place));
        if (step.control) PressPastRewards(stage, step);
    }
    return true;
}
