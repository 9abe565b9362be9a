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

namespace {
std::vector<Canvas*> canvases;

// For what appears whole.
double patience = 0; // seconds
std::int64_t patientUntil = 0;

// Recording has asked for pictures and letters that weren't seen before.
void AwaitWhole(Batch& batch, Vec2 pixels) {
    if (patience <= 0 || Clock::FrameCount() >= patientUntil) return;
    const auto begun = std::chrono::steady_clock::now();
    const int letters = Glyphs::Revision();
    AwaitPictures(patience);
    Glyphs::Await(patience);
    patience -= std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
    if (letters == Glyphs::Revision()) return;
    batch.Clear();
    Canvas::Record(batch, pixels);
}

const bool registered = [] {
    // Before the updates, so that what places things by hand does it for the size that is drawn.
    World::AddStep(Phase::Events, "canvas size", [] {
        for (Canvas* canvas : canvases) canvas->FollowScreen();
        RectTransform::RebuildMarked();
    });
    World::AddStep(Phase::Layout, "canvas layout", RectTransform::RebuildMarked);
    World::AddStep(Phase::Canvas, "canvas", [] {
        RenderTarget* picture = canvases.empty() ? nullptr : Screen::Picture();
        if (!picture) return;
        auto& batch = gl::Shared<Batch>();
        const Vec2 pixels{float(picture->Width()), float(picture->Height())};
        Canvas::Record(batch, pixels);
        AwaitWhole(batch, pixels);
        batch.Draw(*picture);
    });
    return true;
}();
}

void Canvas::ShowWhole() {
    constexpr double kLongest = 0.5;
    constexpr int kFrames = 12; // until it has faded in
    patience = kLongest;
    patientUntil = Clock::FrameCount() + kFrames;
}

const std::vector<Canvas*>& Canvas::All() {
    // Nearly always in order already.
    for (std::size_t i = 1; i < canvases.size(); i++)
        for (std::size_t at = i; at > 0 && canvases[at]->order < canvases[at - 1]->order; at--)
            std::swap(canvases[at], canvases[at - 1]);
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
    scale = std::min(now.x / kDesignSize.x, now.y / kDesignSize.y);
    Owner().rect->SetSize(now / scale);
}

Vec3 Canvas::FromScreen(Vec2 pixels) const {
    Vec2 units = (pixels - screen / 2) / scale;
    return Owner().ToWorld({units.x, units.y, 0});
}

Vec2 Canvas::ToScreen(Vec3 worldPoint) const { return Owner().ToLocal(worldPoint).XY() * scale + screen / 2; }

}
