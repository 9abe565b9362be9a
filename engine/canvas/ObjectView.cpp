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
// Further apart than cameras see.
constexpr float kDepth = -1000, kStep = 200;
std::vector<Handle<Object>> stages;

Vec3 FreePlace(Object& stage) {
    auto free = std::find_if(stages.begin(), stages.end(), [](auto& taken) { return !taken; });
    std::size_t index = std::size_t(free - stages.begin());
    if (free == stages.end()) stages.emplace_back();
    stages[index] = stage;
    return {kStep * float(index), kDepth, 0};
}
}

Object& ObjectView::Stage() {
    if (stage) return *stage;
    Object& made = Object::Create(Concat("stage of ", Owner().name), nullptr, false);
    Scene::Persistent().Adopt(made);
    made.SetLocalPosition(FreePlace(made));
    made.Add<HallLight>();
    Object& eyeObject = Object::Create("camera", &made);
    auto& added = eyeObject.Add<Camera>();
    added.hall = false;
    stage = made;
    camera = added;
    FollowSize();
    made.SetActive(IsActive());
    return made;
}

Object* ObjectView::Show(std::string_view path) {
    Clear();
    DrawAnew();
    return Instantiate(path, &Stage(), true);
}

void ObjectView::Clear() {
    if (!stage) return;
    std::vector<Handle<Object>> shown;
    for (auto& child : stage->Children())
        if (child.get() != &camera->Owner()) shown.push_back(*child);
    for (auto& object : shown) Destroy(*object);
}

void ObjectView::OnAwake() {
    if (!shows.empty()) Show(shows);
}
void ObjectView::OnEnable() {
    Graphic::OnEnable();
    if (stage) stage->SetActive(true);
    seenIn = canvasPictures;
    DrawAnew();
}
void ObjectView::OnDisable() {
    Graphic::OnDisable();
    if (stage) stage->SetActive(false);
}
void ObjectView::OnDetach() {
    Graphic::OnDetach();
    if (stage) Destroy(*stage);
}

void ObjectView::OnLateUpdate() {
    constexpr float kEnough = 0.5f; // for what it shows to come to rest
    if (!stage) return;
    const Vec2 before = camera->textureSize;
    FollowSize();
    const bool isSeen = canvasPictures <= seenIn + 1;
    if (!still) return camera->SetEnabled(isSeen);
    if (camera->textureSize != before) DrawAnew();
    camera->SetEnabled(isSeen && drawnFor < kEnough);
    if (camera->Picture() && ArePicturesHere()) drawnFor += Clock::FrameDelta();
}

void ObjectView::FollowSize() {
    Canvas* canvas = GetRect().FindCanvas();
    Vec2 pixels = GetRect().Size() * (canvas ? canvas->Scale() : 1);
    camera->textureSize = {std::max(1.f, std::round(pixels.x)), std::max(1.f, std::round(pixels.y))};
    camera->lens = lens;
    camera->Owner().SetLocalPosition(eye);
    camera->Owner().SetLocalRotation(Quat::LookRotation(target - eye));
}

void ObjectView::Draw(Painter& painter) {
    seenIn = canvasPictures;
    Texture* picture = camera ? camera->Picture() : nullptr;
    if (!picture) return;
    painter.Quad(picture, GetRect().LocalRect(), {0, 0, 1, 1}, color);
}

REGISTER_COMPONENT(ParticleView)

void ParticleView::Draw(Painter& painter) {
    auto* particles = Owner().Get<Particles>();
    if (!particles || !particles->IsActive()) return;
    Vec3 origin = painter.At({}), right = painter.At({1, 0}) - origin, up = painter.At({0, 1}) - origin;
    Matrix place{{right.x, right.y, 0, 0, up.x, up.y, 0, 0, 0, 0, 0, 0, origin.x, origin.y, 0, 1}};
    particles->Draw(painter.batch, place, right, up, painter.alpha * color.a);
}

Rect ParticleView::DrawnArea() {
    constexpr float kFar = 4000; // they fly anywhere
    return {-kFar, -kFar, 2 * kFar, 2 * kFar};
}

}
