// A canvas without graphics, and fingers on it.
#pragma once
#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Scene.h"

#include <gmock/gmock.h>

namespace engine {

class Button;

class CanvasTest : public testing::Test {
protected:
    CanvasTest();
    ~CanvasTest() override;

    void Frame(float seconds = 0.02f);
    void Frames(int count, float seconds = 0.02f); // each of this length

    // Builds a layout of this text with the game's theme, and runs a frame.
    Object& Build(const std::string& text);
    // The part with this name, at any depth. Throws when there is none.
    static Object& PartOf(const Object& whole, std::string_view name);
    static Vec2 CenterOf(const Object& object); // on the screen
    static Rect PlaceOf(const Object& object);  // from the lower left corner of its parent

    // ---- what a finger does, each in a frame of its own
    void Press(Vec2 place, int finger = 0);
    void Move(Vec2 place, int finger = 0);
    void Release(Vec2 place, int finger = 0);
    void Tap(Vec2 place);
    void Tap(const Object& object) { Tap(CenterOf(object)); }

    void PressKey(const KeyPress& key); // in a frame of its own, too

    void CountClicks(Button& button); // in `clicks`, from now on

    Object* root; // the canvas
    int clicks = 0;
};

inline void PrintTo(const Rect& r, std::ostream* out) {
    *out << r.x << ' ' << r.y << ' ' << r.width << ' ' << r.height;
}
inline void PrintTo(Vec2 v, std::ostream* out) { *out << v.x << ' ' << v.y; }

}
