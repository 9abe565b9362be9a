// What a player sees of the interface, for those who judge it. Lengths are canvas units, and places count
// from the lower left corner of the screen.
#pragma once
#include "engine/canvas/Graphic.h"

namespace engine {
class Image;
class ScrollView;
class Text;
}

struct Seen {
    engine::Graphic* graphic = nullptr;
    engine::Text* text = nullptr; // if it is one that says something
    engine::Image* image = nullptr;
    engine::Rect place;  // of a text, that of its lines
    engine::Rect window; // what the screen and masks leave to see
    float alpha = 1, light = 1;
    const engine::ScrollView* list = nullptr; // that it is in

    engine::Rect Part() const; // that is seen
    // How a picture looks there; transparent beside it.
    engine::Color ColorAt(engine::Vec2 point) const;
    // How much it hides there.
    float CoverAt(engine::Vec2 point) const { return ColorAt(point).a; }
};

// All that is seen, from the back to the front. What lies behind something that hides or dims the whole
// screen isn't.
std::vector<Seen> LookAtScreen();

std::string ScreenNow(); // "Chinese, 360x640"

engine::Rect OnScreen(const engine::Canvas& canvas, const engine::Object& object, const engine::Rect& local);
engine::Rect Common(const engine::Rect& one, const engine::Rect& other); // what lies in both
