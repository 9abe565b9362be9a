#include "game/ui/framework/BubbleClicks.h"

#include "engine/canvas/TouchTarget.h"
#include "engine/platform/Input.h"

using namespace engine;

namespace game {

static std::function<void()> bubbleCall;

void RegisterBubble(std::function<void()> call) {
    UnregisterBubble();
    bubbleCall = std::move(call);
}

void UnregisterBubble() {
    const auto call = std::move(bubbleCall);
    bubbleCall = nullptr; // first, as it may register another one
    if (call) call();
}

void CheckBubbleTouch() {
    const std::vector<Touch>& touches = Input::Touches();
    const bool hasBegun = !touches.empty() && touches[0].phase == TouchPhase::Began;
    if (bubbleCall && hasBegun && CanvasInput::IsOverInterface(touches[0].position)) UnregisterBubble();
}

}
