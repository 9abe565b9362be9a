// What somebody in front of the screen sees and does, for scripted players and checks. Unlike with a Stage,
// nothing is drawn or written: frames only pass.
#pragma once
#include "engine/canvas/Canvas.h"
#include "engine/canvas/TouchTarget.h"
#include "game/ui/framework/EWindow.h"

#include <random>

namespace game {
class WindowBase;
}

// ---- what is there

// The window's and the object's path in it, as faults are told: "MailWindow /sheet/close".
std::string NameOf(const engine::Object& object);
std::uint64_t NumberOf(const engine::Object& object);                    // no two objects ever share one
engine::Vec3 MiddleOf(const engine::Object& object);                     // in the world
engine::Vec2 ScreenSize();                                               // in pixels
bool IsInside(const engine::Object& inner, const engine::Object& outer); // at any depth, or the same
bool IsTouchable(const engine::Object& control);                         // nothing lies over its middle
bool LeadsOut(const engine::TouchTarget& target);                        // a button that closes or goes back

// The window in front, if it is this one and takes touches; otherwise null.
game::WindowBase* FrontWindow(game::EWindow id);
const engine::Object& NeedFront(game::EWindow id); // the same; a Fault when it is null
bool IsInFront(game::EWindow id);                  // whether or not it takes touches now
bool IsPage(game::EWindow id);                     // which lies behind all popups

// Parts that must be there. Where one is missing, a Fault names it, which ends the tool.
engine::Object& PartOf(const engine::Object& whole, std::string_view name); // at any depth
engine::Object& PartOf(game::EWindow inFront, std::string_view name);
engine::Object& ChildOf(const engine::Object& whole, int place); // from 0, or from the end: -1 is the last

// All such components of the interface that are switched on, from the back to the front.
template <class T> std::vector<T*> AllInInterface() {
    std::vector<T*> all;
    for (const engine::Canvas* canvas : engine::Canvas::All())
        for (T* each : canvas->Owner().AllInChildren<T>(false)) all.push_back(each);
    return all;
}

struct SeenControl {
    engine::Handle<engine::TouchTarget> target;
    engine::Vec2 pixels;            // where a touch reaches it
    const game::WindowBase* window; // that it is in, or null
    std::string name;               // by NameOf; the rows of a list may share one
};
// All that a touch would reach now, from the back to the front.
std::vector<SeenControl> SeenControls();
// Where a touch reaches this one now, in pixels; nothing if something covers it, or it takes no touches.
std::optional<engine::Vec2> WhereReached(const engine::TouchTarget& target);

// ---- what is done

inline constexpr float kFrameSeconds = 1 / 60.f; // each frame takes so long, here and on a Stage

void Go(float seconds); // lets the game run for so long, one frame at least
// Lets it run until nothing has moved for a second, and no answer is awaited. False when that takes longer.
bool ComeToRest(float patienceSeconds = 8);
void Tap(engine::Vec2 pixels);
void Drag(engine::Vec2 from, engine::Vec2 to);
void ScrollTo(const engine::Object& object); // unless its list shows it already
void GoBack();                               // by the back key

// Touches as people do: beginning beside the thing, trembling, aslant, and in 5 to 30 frames. The same seed
// moves the same.
class Hand {
public:
    explicit Hand(unsigned seed) : random(seed) {}

    float slant = 0.15f; // how far beside its aim it ends at most, as a share of the way

    void Tap(engine::Vec2 pixels);
    // Holds still for so many seconds before it lets go. Without that, a list rolls on.
    void Drag(engine::Vec2 from, engine::Vec2 to, float restSeconds = 0.2f);
    std::vector<engine::Vec2> Way(engine::Vec2 from, engine::Vec2 to); // its place in each frame

private:
    float Within(float most) { return most * (2 * float(random()) / float(random.max()) - 1); }
    engine::Vec2 Beside(engine::Vec2 place, float most) {
        return place + engine::Vec2{Within(most), Within(most)};
    }
    void Follow(const std::vector<engine::Vec2>& way, float restSeconds);

    std::mt19937 random;
};
