// What somebody in front of the screen sees and does, for scripted players. Frames aren't drawn.
#pragma once
#include "engine/canvas/TouchTarget.h"

#include <random>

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

// Does the same as people do it: begins beside the thing, trembles by a pixel or two, goes aslant, and takes
// 5 to 30 frames. The same seed moves the same.
class Hand {
public:
    explicit Hand(unsigned seed) : random(seed) {}

    float slant = 0.15f; // at most, as a share of the way; who sees where to go has none

    void Tap(engine::Vec2 pixels);
    void Drag(engine::Vec2 from, engine::Vec2 to, float rests = 0.2f); // and lets go after that; 0: a flick
    std::vector<engine::Vec2> Way(engine::Vec2 from, engine::Vec2 to); // its place in each frame

private:
    float Within(float most) { return most * (2 * float(random()) / float(random.max()) - 1); }
    engine::Vec2 Beside(engine::Vec2 place, float most) {
        return place + engine::Vec2{Within(most), Within(most)};
    }
    void Follow(const std::vector<engine::Vec2>& way, float rests);

    std::mt19937 random;
};

// True once nothing has moved for a second, and no answer is awaited.
bool ComeToRest(float patience = 8);
