#include "engine/canvas/ObjectView.h"

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Painter.h"
#include "engine/render/Camera.h"
#include "engine/render/HallLight.h"
#include "engine/render/Library.h"
#include "engine/render/Particles.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Scene.h"

namespace engine {

REGISTER_COMPONENT(ObjectView)
DEFINE_DERIVED_FIELDS(ObjectView, Graphic, shows, lens, eye, target, still)

namespace {

// Stages stand in a row far below all scenes, further apart than cameras see.
constexpr float kStageHeight = -1000, kStageDistance = 200;
std::vector<Handle<Object>> stagesInRow; // an empty handle: the place is free again

Vec3 TakeFreePlace(Object& stage) {
    const auto free = std::ranges::find_if(stagesInRow, [](auto& taken) { return !taken; });
    const std::size_t index = std::size_t(free - stagesInRow.begin());
    if (index == stagesInRow.size()) stagesInRow.emplace_back();
    stagesInRow[index] = stage;
    return {kStageDistance * float(index), kStageHeight, 0};
}

}

// ---- the stage

Object* ObjectView::Show(std::string_view layout) {
    if (stage)
        ClearStage();
    else
        MakeStage();
    secondsDrawn = 0;
    return Instantiate(layout, stage.Get(), true); // switched on, whatever the layout says
}

void ObjectView::MakeStage() {
    Object& made = Object::Create(Concat("stage of ", Owner().name), nullptr, false); // off at first
    Scene::Persistent().Adopt(made);
    made.SetLocalPosition(TakeFreePlace(made));
    made.Add<HallLight>();
    auto& eyeOfStage = Object::Create("camera", &made).Add<Camera>();
    eyeOfStage.hall = false; // the canvas shows through where there is no object
    stage = made;
    camera = eyeOfStage;
    UpdateCamera();
    made.SetActive(IsActive());
}

// Leaves the camera there.
void ObjectView::ClearStage() {
    std::vector<Handle<Object>> shown; // destroying one changes the list of children
    for (auto& child : stage->Children())
        if (child.get() != &camera->Owner()) shown.push_back(*child);
    for (auto& object : shown) Destroy(*object);
}

void ObjectView::UpdateCamera() {
    Canvas* canvas = GetRect().FindCanvas();
    const Vec2 pixels = GetRect().Size() * (canvas ? canvas->Scale() : 1);
    camera->textureSize = {std::max(1.f, std::round(pixels.x)), std::max(1.f, std::round(pixels.y))};
    camera->lens = lens;
    camera->Owner().SetLocalPosition(eye);
    camera->Owner().SetLocalRotation(Quat::LookRotation(target - eye));
}

// ---- the view

void ObjectView::OnAwake() {
    if (!shows.empty()) Show(shows);
}

void ObjectView::OnEnable() {
    Graphic::OnEnable();
    if (stage) stage->SetActive(true);
    lastFrameInSight = canvasFrame; // until it is known, so that the picture is there at once
    secondsDrawn = 0;
}

void ObjectView::OnLateUpdate() {
    constexpr float kSecondsToRest = 0.5f; // by then, what a still view shows has settled
    if (!stage) return;
    const Vec2 sizeBefore = camera->textureSize;
    UpdateCamera();
    if (!still) return camera->SetEnabled(IsInSight());
    if (camera->textureSize != sizeBefore) secondsDrawn = 0;
    camera->SetEnabled(IsInSight() && secondsDrawn < kSecondsToRest);
    const bool isPictureComplete = camera->IsEnabled() && camera->Picture() && ArePicturesHere();
    if (isPictureComplete) secondsDrawn += Clock::FrameDelta();
}

// The canvas draws only what can be seen.
void ObjectView::Draw(Painter& painter) {
    lastFrameInSight = canvasFrame;
    Texture* picture = camera ? camera->Picture() : nullptr;
    if (!picture) return;
    painter.Quad(picture, GetRect().LocalRect(), {0, 0, 1, 1}, color);
}

// Whether the latest frame of the canvas, or the one before, has drawn it.
bool ObjectView::IsInSight() const { return lastFrameInSight >= canvasFrame - 1; }

void ObjectView::OnDisable() {
    Graphic::OnDisable();
    if (stage) stage->SetActive(false);
}

void ObjectView::OnDetach() {
    Graphic::OnDetach();
    if (stage) Destroy(*stage);
}

// ---- particles

REGISTER_COMPONENT(ParticleView)

void ParticleView::Draw(Painter& painter) {
    auto* particles = Owner().Get<Particles>();
    if (!particles || !particles->IsActive()) return;
    // One canvas unit to the right and one up, as the picture has them.
    const Vec3 origin = painter.At({}), right = painter.At({1, 0}) - origin, up = painter.At({0, 1}) - origin;
    const Matrix place{{right.x, right.y, 0, 0, up.x, up.y, 0, 0, 0, 0, 0, 0, origin.x, origin.y, 0, 1}};
    particles->Draw(painter.batch, place, right, up, painter.alpha * color.a);
}

Rect ParticleView::DrawnArea() {
    constexpr float kFar = 4000; // canvas units: more than a screen, since particles fly anywhere
    return {-kFar, -kFar, 2 * kFar, 2 * kFar};
}

}
