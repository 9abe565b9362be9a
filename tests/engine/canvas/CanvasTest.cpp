/*
 * Gives tests a canvas that they drive by hand: layouts are built from text, time passes only in
 * steps, and each finger or key call is followed by one frame in which the scene reacts. A tap
 * therefore takes two frames. Clock, screen, input, layouts and world are shared by the whole
 * process, so the constructor sets a known start and the destructor cleans up for the next test.
 */
#include "tests/engine/canvas/CanvasTest.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Taps.h"

namespace engine {

CanvasTest::CanvasTest() {
    Clock::SetStepped(true);
    Screen::SetSize(1080, 1920);
    Layout::TakeProblems(); // of others
    Taps::ForgetLast();
    root = &Canvas::Main().Owner();
}

CanvasTest::~CanvasTest() {
    // A test that expects problems with its layout has to take them itself, or it fails here.
    EXPECT_THAT(Layout::TakeProblems(), testing::IsEmpty());
    // The finger is cancelled and a frame run while the world still exists, so that its objects
    // can react before they go.
    Input::Cancel(0);
    Frame();
    World::Quit();
    Layout::SetSource({});
    Screen::SetSize(1080, 1920);
    Clock::SetStepped(false);
}

void CanvasTest::Frame(float seconds) {
    Input::NextFrame();
    World::RunFrame(seconds);
}

void CanvasTest::Frames(int count, float seconds) {
    for (int frame = 0; frame < count; frame++) Frame(seconds);
}

Object& CanvasTest::Build(const std::string& text) {
    static const std::string theme =
        ReadFile(Assets::PackageFolder() / "layouts/theme.xml").value_or("<theme/>");
    static int count = 0;
    const std::string path = "Test" + std::to_string(count++); // which its mistakes are told with
    // The source stays set after this call, until the next `Build` or the destructor replaces it,
    // so it holds copies of the path and the text. The theme is static and is read just once.
    Layout::SetSource([path, text](std::string_view asked) -> std::optional<std::string> {
        if (asked == path) return text;
        if (asked == "theme") return theme;
        return std::nullopt;
    });
    Object* built = Instantiate(path, root);
    if (!built) throw std::runtime_error("This is no layout: " + text);
    Frame();
    return *built;
}

Object& CanvasTest::PartOf(const Object& whole, std::string_view name) {
    if (Object* part = whole.FindDeep(name)) return *part;
    throw std::runtime_error("There is no part called " + std::string(name));
}

Vec2 CanvasTest::CenterOf(const Object& object) {
    const Vec2 center = object.rect->LocalRect().Center();
    return Canvas::Main().ToScreen(object.ToWorld({center.x, center.y, 0}));
}

Rect CanvasTest::PlaceOf(const Object& object) {
    // The object must have a parent, and scale and rotation aren't taken into account. With a
    // local position of 0, an inner minimum of -50 and an outer one of -200, the corner is at 150.
    // Only the corner is rounded, not the size.
    const Rect inner = object.rect->LocalRect(), outer = object.Parent()->rect->LocalRect();
    const Vec2 corner = object.LocalPosition().XY() + inner.Min() - outer.Min();
    return {std::round(corner.x), std::round(corner.y), inner.width, inner.height};
}

void CanvasTest::Press(Vec2 place, int finger) {
    Input::Press(finger, place);
    Frame();
}
void CanvasTest::Move(Vec2 place, int finger) {
    Input::Move(finger, place);
    Frame();
}
void CanvasTest::Release(Vec2 place, int finger) {
    Input::Release(finger, place);
    Frame();
}
void CanvasTest::Tap(Vec2 place) {
    Press(place);
    Release(place);
}
void CanvasTest::PressKey(const KeyPress& key) {
    Input::PressKey(key);
    Frame();
}

void CanvasTest::CountClicks(Button& button) {
    // Buttons that are counted this way share one number.
    button.clicked.Connect(&button, [this] { clicks++; });
}

}
