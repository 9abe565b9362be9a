#include "game/ui/showcase/ShowcaseView.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Painter.h"
#include "engine/render/Camera.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/SceneManager.h"
#include "game/ui/framework/WindowBase.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ShowcaseView)
DEFINE_DERIVED_FIELDS(ShowcaseView, Graphic, of, lens)

namespace {
constexpr float kDegreesPerUnit = 0.4f;
}

void ShowcaseView::Show(Setup newSetup) {
    setup = std::move(newSetup);
    if (IsActive() && IsInFront()) Arrange();
}

bool ShowcaseView::IsInFront() const {
    const auto looks = [this](const ShowcaseView* viewer) {
        const auto* window = viewer->Owner().GetInParents<WindowBase>();
        return viewer->of == of && !(window && window->IsLeaving());
    };
    const auto last = std::ranges::find_if(viewers.rbegin(), viewers.rend(), looks);
    return last != viewers.rend() && *last == this;
}

void ShowcaseView::Arrange() {
    auto* control = EquipDisplaySceneControl::Find();
    if (control && setup) setup(*control);
}

void ShowcaseView::ShowScene() {
    if (auto scenes = Module<SceneManager>::Instance())
        scenes->SetSceneVisiable(scenes->equipDisplayScene, !viewers.empty());
}

void ShowcaseView::OnAwake() {
    if (auto* area = Owner().Get<TouchArea>()) area->dragged.Connect(this, &ShowcaseView::OnDragged);
}

void ShowcaseView::OnEnable() {
    Graphic::OnEnable();
    viewers.push_back(this);
    isInFront = true;
    auto arrive = [this] {
        ShowScene();
        Arrange();
    };
    loaded = SignalMgr::Subscribe<EGameEvent::OnEquipSceneLoad>(arrive);
    arrive();
}

void ShowcaseView::OnDisable() {
    Graphic::OnDisable();
    loaded.Reset();
    last.reset();
    isDrawn = false;
    std::erase(viewers, this);
    if (auto* control = EquipDisplaySceneControl::Find()) control->CameraOf(of).Owner().SetActive(false);
    ShowScene();
}

void ShowcaseView::OnLateUpdate() {
    auto* control = EquipDisplaySceneControl::Find();
    const bool wasInFront = std::exchange(isInFront, IsInFront());
    if (!control) return;
    Camera& camera = control->CameraOf(of);
    if (!isInFront && isDrawn) last = camera.TakePicture();
    isDrawn = isInFront;
    if (!isInFront) return;
    last.reset();
    if (!wasInFront) Arrange();
    const Canvas* canvas = GetRect().FindCanvas();
    const Vec2 pixels = GetRect().Size() * (canvas ? canvas->Scale() : 1);
    camera.textureSize = {std::max(1.f, std::round(pixels.x)), std::max(1.f, std::round(pixels.y))};
    camera.lens = lens;
    camera.Owner().SetActive(true);
}

void ShowcaseView::Draw(Painter& painter) {
    auto* control = EquipDisplaySceneControl::Find();
    Texture* picture = control && isInFront ? control->CameraOf(of).Picture() : nullptr;
    if (!picture && last) picture = &last->Picture();
    if (picture) painter.Quad(picture, GetRect().LocalRect(), {0, 0, 1, 1}, color);
}

void ShowcaseView::OnDragged(const CanvasTouch& touch) {
    if (auto* control = EquipDisplaySceneControl::Find()) control->Turn(of, touch.moved * kDegreesPerUnit);
}

}
