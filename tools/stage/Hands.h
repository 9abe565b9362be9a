// What somebody in front of the screen sees and does, for scripted players. Frames aren't drawn.
#pragma once
#include "engine/canvas/TouchTarget.h"

namespace game {
class WindowBase;
}

// As a fault tells it, by its window and path: "MailWindow /sheet/close".
std::string NameOf(const engine::Object& object);

struct SeenControl {
    engine::Handle<engine::TouchTarget> target;
    engine::Vec2 pixels;            // where a touch reaches it
    const game::WindowBase* window; // that it is in, or null
    std::string name;
};
// All that a touch would reach now, from the back to the front.
std::vector<SeenControl> SeenControls();
// Where a touch reaches this one now, if it does and something would come of it.
std::optional<engine::Vec2> WhereReached(const engine::TouchTarget& target);

void Go(float seconds);
void Tap(engine::Vec2 pixels);
void Drag(engine::Vec2 from, engine::Vec2 to);
void ScrollTo(const engine::Object& object); // unless its list shows it already
void GoBack();                               // by the key
// True once nothing has moved for a second, and no answer is awaited.
bool ComeToRest(float patience = 8);
