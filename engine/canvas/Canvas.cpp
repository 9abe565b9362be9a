#include "engine/canvas/Canvas.h"

#include "engine/base/Clock.h"
#include "engine/platform/Screen.h"
#include "engine/render/Batch.h"
#include "engine/render/Gl.h"
#include "engine/render/Library.h"
#include "engine/render/RenderTarget.h"
#include "engine/scene/Scene.h"
#include "engine/text/GlyphAtlas.h"

namespace engine {

REGISTER_COMPONENT(Canvas)
DEFINE_FIELDS(Canvas, order)

static std::vector<Canvas*> canvases; // the active ones

const std::vector<Canvas*>& Canvas::All() {
    // Anybody may have changed one's order since the last call.
    const bool isInOrder = std::ranges::is_sorted(canvases, {}, &Canvas::order);
    if (!isInOrder) std::ranges::stable_sort(canvases, {}, &Canvas::order);
    return canvases;
}

Canvas& Canvas::Main() {
    static Handle<Canvas> main;
    if (!main) {
        Object& object = Object::Create("Canvas");
        Scene::Persistent().Adopt(object);
        main = object.Add<Canvas>();
    }
    return *main;
}

void Canvas::OnAttach() {
    RectTransform::Of(Owner());
    constexpr float kScale = 1 / kUnitsPerWorld;
    Owner().SetLocalScale({kScale, kScale, kScale});
    FollowScreen();
}

void Canvas::OnEnable() { canvases.push_back(this); }
void Canvas::OnDisable() { std::erase(canvases, this); }

void Canvas::FollowScreen() {
    Vec2 now{float(Screen::Width()), float(Screen::Height())};
    if (now == screen) return;
    screen = now;
    scale = std::min(now.x / kDesignSize.x, now.y / kDesignSize.y); // above 0: a screen has a pixel at least
    Owner().rect->SetSize(now / scale);
}

Vec3 Canvas::FromScreen(Vec2 pixels) const {
    Vec2 units = (pixels - screen / 2) / scale;
    return Owner().ToWorld({units.x, units.y, 0});
}

Vec2 Canvas::ToScreen(Vec3 worldPoint) const { return Owner().ToLocal(worldPoint).XY() * scale + screen / 2; }

// ---- its part of each frame

namespace {

// How long the screen may still wait for pictures and letters, and before which frame; see ShowWhole.
double secondsToWait = 0;
std::int64_t waitsUntilFrame = 0;

// Recording has asked for all pictures and letters. Waits for them, and records again if letters have come.
// What that asks for, the next frame awaits.
void AwaitWhole(Batch& batch, Vec2 pixels) {
    if (secondsToWait <= 0 || Clock::FrameCount() >= waitsUntilFrame) return;
    const auto begun = std::chrono::steady_clock::now();
    const int letters = Glyphs::Revision();
    AwaitPictures(secondsToWait);
    Glyphs::Await(secondsToWait); // made at the same time as pictures, so this is short
    secondsToWait -= std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
    if (letters == Glyphs::Revision()) return;
    batch.Clear();
    Canvas::Record(batch, pixels);
}

void FollowScreenSize() {
    for (Canvas* canvas : canvases) canvas->FollowScreen();
    RectTransform::RebuildMarked();
}

void DrawCanvases() {
    RenderTarget* picture = canvases.empty() ? nullptr : Screen::Picture();
    if (!picture) return;
    auto& batch = gl::Shared<Batch>();
    const Vec2 pixels{float(picture->Width()), float(picture->Height())};
    batch.Clear(); // of what a frame has left whose drawing threw
    Canvas::Record(batch, pixels);
    AwaitWhole(batch, pixels);
    batch.Draw(*picture);
}

// Before the updates, so that what places things by hand does it for the size that is drawn.
const bool sizeStep = World::AddStep(Phase::Events, "canvas size", FollowScreenSize);
const bool layoutStep = World::AddStep(Phase::Layout, "canvas layout", RectTransform::RebuildMarked);
const bool drawingStep = World::AddStep(Phase::Canvas, "canvas", DrawCanvases);

}

void Canvas::ShowWhole() {
    constexpr double kMostSeconds = 0.5;
    constexpr int kFrames = 12; // until it has faded in
    secondsToWait = kMostSeconds;
    waitsUntilFrame = Clock::FrameCount() + kFrames;
}

}
