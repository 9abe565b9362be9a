#include "engine/canvas/Canvas.h"

#include "engine/platform/Screen.h"
#include "engine/render/Batch.h"
#include "engine/render/Gl.h"
#include "engine/render/RenderTarget.h"
#include "engine/scene/Scene.h"

namespace engine {

REGISTER_COMPONENT(Canvas)
DEFINE_FIELDS(Canvas, order)

namespace {
std::vector<Canvas*> canvases;

const bool registered = [] {
    World::AddStep(Phase::Layout, "canvas layout", [] {
        for (Canvas* canvas : canvases) canvas->FollowScreen();
        RectTransform::RebuildMarked();
    });
    World::AddStep(Phase::Canvas, "canvas", [] {
        RenderTarget* picture = canvases.empty() ? nullptr : Screen::Picture();
        if (!picture) return;
        auto& batch = gl::Shared<Batch>();
        Canvas::Record(batch, {float(picture->Width()), float(picture->Height())});
        batch.Draw(*picture);
    });
    return true;
}();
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
