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

class CanvasTest : public testing::Test {
protected:
    CanvasTest() {
        Clock::SetStepped(true);
        Screen::SetSize(1080, 1920);
        Layout::TakeProblems();
        root = &Canvas::Main().Owner();
    }
    ~CanvasTest() override {
        EXPECT_THAT(Layout::TakeProblems(), testing::IsEmpty());
        Input::Cancel(0);
        Frame();
        World::Quit();
        Layout::SetSource({});
        Screen::SetSize(1080, 1920);
        Clock::SetStepped(false);
    }

    void Frame(float seconds = 0.02f) {
        Input::NextFrame();
        World::RunFrame(seconds);
    }
    // Builds a layout of this text with the game's theme.
    Object& Build(std::string text) {
        static int count = 0;
        std::string path = "Test" + std::to_string(count++);
        static const std::string theme = ReadTheme();
        Layout::SetSource([path, text](std::string_view asked) -> std::optional<std::string> {
            return asked == path ? text : asked == "theme" ? theme : std::optional<std::string>();
        });
        Object* built = Instantiate(path, root);
        Frame();
        return *built;
    }
    static std::string ReadTheme();

    static Vec2 CenterOf(const Object& object) {
        return Canvas::Main().ToScreen(
            object.ToWorld({object.rect->LocalRect().Center().x, object.rect->LocalRect().Center().y, 0}));
    }
    void Tap(Vec2 place) {
        Input::Press(0, place);
        Frame();
        Input::Release(0, place);
        Frame();
    }
    // From the lower left corner of its parent.
    static Rect PlaceOf(const Object& object) {
        Rect inner = object.rect->LocalRect(), outer = object.Parent()->rect->LocalRect();
        Vec2 corner = object.LocalPosition().XY() + inner.Min() - outer.Min();
        return {std::round(corner.x), std::round(corner.y), inner.width, inner.height};
    }

    Object* root;
};

inline void PrintTo(const Rect& r, std::ostream* out) {
    *out << r.x << ' ' << r.y << ' ' << r.width << ' ' << r.height;
}
inline void PrintTo(Vec2 v, std::ostream* out) { *out << v.x << ' ' << v.y; }

}
