// What a player sees of the interface, for checks and transcripts. Lengths are canvas units, and places
// count from the lower left corner of the screen.
#pragma once
#include "engine/canvas/Graphic.h"

namespace engine {
class Image;
class ScrollView;
class Text;
}

// What the objects above one decide about how it is seen.
struct Surroundings {
    engine::Rect window;                      // where the screen's edge and masks let it be seen
    float alpha = 1, light = 1;               // of all groups that it is in
    const engine::ScrollView* list = nullptr; // that it is in, if any
};
// A text or a picture on the screen, with its own alpha in that of its surroundings.
struct Seen : Surroundings {
    engine::Graphic* graphic = nullptr; // always there
    engine::Text* text = nullptr;       // the same, if it is a text with any letters
    engine::Image* image = nullptr;     // the same, if it is a picture
    engine::Rect place;                 // of a text, that of its lines

    engine::Rect Part() const; // what is seen of `place`
    // The colour of a picture at this point of the screen. Transparent beside it, and for texts.
    engine::Color ColorAt(engine::Vec2 point) const;
    // How much it hides there, from 0 to 1.
    float CoverAt(engine::Vec2 point) const { return ColorAt(point).a; }
};

// All that is seen, from the back to the front, without what lies behind something that dims the whole
// screen.
using Sight = std::vector<Seen>;
Sight LookAtScreen();

std::string ScreenNow(); // the language and the size in pixels: "Chinese, 360x640"

// The rectangle around a part of an object; `local` counts from the object's own middle.
engine::Rect OnScreen(const engine::Canvas& canvas, const engine::Object& object, const engine::Rect& local);
engine::Rect Common(const engine::Rect& one, const engine::Rect& other); // what lies in both; may be empty
