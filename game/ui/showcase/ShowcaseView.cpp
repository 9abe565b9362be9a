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

void ShowcaseView::Show(Setup newSetup) {
    setup = std::move(newSetup);
    if (IsActive() && IsInFront()) SetUpScene();
}

void ShowcaseView::SetUpScene() {
    auto* control = EquipDisplaySceneControl::Find();
    if (control && setup) setup(*control);
}

bool ShowcaseView::IsInFront() const {
    const auto looksHere = [this](const ShowcaseView* viewer) {
        const auto* window = viewer->Owner().GetInParents<WindowBase>();
        const bool isLeaving = window && window->IsLeaving();
        return viewer->of == of && !isLeaving;
    };
    const auto last = std::ranges::find_if(viewers.rbegin(), viewers.rend(), looksHere);
    return last != viewers.rend() && *last == this;
}

void ShowcaseView::SwitchScene() {
    if (auto scenes = Module<SceneManager>::Instance())
        scenes->SetSceneVisiable(scenes->equipDisplayScene, !viewers.empty());
}

void ShowcaseView::OnAwake() {
    if (auto* area = Owner().Get<TouchArea>()) area->dragged.Connect(this, &ShowcaseView::OnDragged);
}

void ShowcaseView::OnEnable() {
    Graphic::OnEnable();
    viewers.push_back(this);
    state = State::New; // in front, as it came last
    const auto setUp = [this] {
        SwitchScene();
        SetUpScene();
    };
    sceneLoaded = SignalMgr::Subscribe<EGameEvent::OnEquipSceneLoad>(setUp);
    setUp(); // it may be there already
}

void ShowcaseView::OnDisable() {
    Graphic::OnDisable();
    sceneLoaded.Reset();
    lastPicture.reset();
    std::erase(viewers, this);
    // Another view that is in front switches it on again before it is drawn.
    if (auto* control = EquipDisplaySceneControl::Find()) control->CameraOf(of).Owner().SetActive(false);
    SwitchScene();
}

void ShowcaseView::OnLateUpdate() {
    const State before = state;
    state = IsInFront() ? State::New : State::Behind;
    auto* control = EquipDisplaySceneControl::Find();
    if (!control) return;
    Camera& camera = control->CameraOf(of);
    if (state == State::Behind) {
        if (before == State::HasCamera) lastPicture = camera.HandOverPicture();
        return;
    }
    state = State::HasCamera;
    lastPicture.reset();
    if (before == State::Behind) SetUpScene(); // the other view has shown something else
    const Canvas* canvas = GetRect().FindCanvas();
    const Vec2 pixels = GetRect().Size() * (canvas ? canvas->Scale() : 1);
    camera.textureSize = {std::max(1.f, std::round(pixels.x)), std::max(1.f, std::round(pixels.y))};
    camera.lens = lens;
    camera.Owner().SetActive(true);
}

void ShowcaseView::Draw(Painter& painter) {
    auto* control = EquipDisplaySceneControl::Find();
    Texture* picture = control && state != State::Behind ? control->CameraOf(of).Picture() : nullptr;
    if (!picture && lastPicture) picture = &lastPicture->Picture();
    if (picture) painter.Quad(picture, GetRect().LocalRect(), {0, 0, 1, 1}, color);
}

void ShowcaseView::OnDragged(const CanvasTouch& touch) {
    constexpr float kDegrees = 0.4f; // for each canvas unit
    if (auto* control = EquipDisplaySceneControl::Find()) control->Turn(of, touch.moved * kDegrees);
}

}
