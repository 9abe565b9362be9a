#include "engine/render/Camera.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/platform/Screen.h"
#include "engine/render/Batch.h"
#include "engine/render/Gl.h"
#include "engine/render/HallLight.h"
#include "engine/render/QualityChoice.h"
#include "engine/render/Renderer.h"
#include "engine/render/Window.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"

namespace engine {

DEFINE_FIELDS(Camera, lens, nearPlane, farPlane, layers, order, hall, textureSize)
REGISTER_COMPONENT(Camera)

namespace {

std::vector<Camera*> cameras; // the active ones, in the order in which they draw
std::optional<RenderQuality> givenQuality;

// What all cameras draw with. Lives as long as the graphics; the lists are kept between frames.
struct Studio {
    struct Seen {
        int queue; // see Material::renderQueue
        Renderer* renderer;
    };
    std::unique_ptr<SceneRenderer> renderer;
    std::vector<Seen> seen;
    std::vector<MeshItem> meshes;
    Batch quads;
    QualityChoice choice{HasFastGraphics() ? RenderQuality{} : RenderQuality::Plain()};
    DrawTimer timer;

    // Chooses a plainer picture when the last ones took too long.
    void KeepUp() {
        if (givenQuality) return;
        const double frame = double(Clock::RealDelta()) * 1e3;
        const std::optional<double> drawing = timer.TakeMilliseconds(); // comes later, and not for each frame
        bool hasFallen = false;
        if (!timer.HasClock())
            hasFallen = choice.NoteFrame(frame);
        else if (drawing)
            hasFallen = choice.NoteDrawing(*drawing);
        if (!hasFallen) return;
        LogInfo("drawing takes ", drawing.value_or(frame), " ms: a plainer picture from now on");
        renderer.reset();
    }
};

const bool camerasStep = World::AddStep(Phase::Render, "cameras", Camera::DrawAll);

}

const RenderQuality& Camera::Quality() {
    return givenQuality ? *givenQuality : gl::Shared<Studio>().choice.Now();
}

void Camera::SetQuality(RenderQuality newQuality) {
    givenQuality = newQuality;
    if (HasGraphics()) gl::Shared<Studio>().renderer.reset();
}

void Camera::OnEnable() {
    cameras.insert(std::ranges::upper_bound(cameras, order, {}, &Camera::order), this);
}

void Camera::OnDisable() { std::erase(cameras, this); }

// ---- places

Viewpoint Camera::View() const { return {Owner().Position(), Owner().Rotation(), lens, nearPlane, farPlane}; }

Vec2 Camera::PictureSize() const {
    return textureSize.x > 0 ? textureSize : Vec2{float(Screen::Width()), float(Screen::Height())};
}

Vec3 Camera::WorldToScreen(Vec3 world) const {
    const Vec2 size = PictureSize();
    const Vec4 clip = View().ToClip(size.x / size.y).Project(world);
    const float depth = std::abs(clip.w) > 1e-6f ? clip.w : 1e-6f;
    return {(clip.x / depth + 1) / 2 * size.x, (clip.y / depth + 1) / 2 * size.y, clip.w};
}

Vec3 Camera::ScreenToWorld(Vec3 screen) const {
    const Vec2 size = PictureSize();
    const float reach = std::tan(ToRadians(lens) / 2) * screen.z; // from the middle to the upper edge, there
    const Vec3 local{(screen.x / size.x * 2 - 1) * reach * size.x / size.y,
                     (screen.y / size.y * 2 - 1) * reach, screen.z};
    return Owner().Position() + Owner().Rotation() * local;
}

// ---- drawing

void Camera::DrawAll() {
    if (!HasGraphics()) return;
    auto& studio = gl::Shared<Studio>();
    studio.KeepUp();                           // first, as the screen's picture depends on it
    RenderTarget& screen = *Screen::Picture(); // there is one where there are graphics
    studio.timer.Begin();
    screen.Clear({0, 0, 0, 1});
    for (Camera* camera : cameras) {
        if (camera->textureSize.x > 0)
            camera->DrawTexture();
        else
            camera->Draw(screen);
    }
    studio.timer.End(); // if drawing throws, it measures until the next frame's end
}

void Camera::DrawTexture() {
    const int width = int(textureSize.x), height = int(textureSize.y);
    // Where the screen has no samples, the texture needs some for smooth edges against the window around it.
    const int samples = Quality().samples ? 0 : RenderQuality().samples;
    const bool fits = target && target->Width() == width && target->Height() == height &&
                      (target->Samples() > 0) == (samples > 0);
    if (!fits)
        target = std::make_unique<RenderTarget>(width, height, RenderTarget::Options{.samples = samples});
    target->Clear({0, 0, 0, 0});
    Draw(*target);
    target->Finish();
}

void Camera::Draw(RenderTarget& picture) {
    const Viewpoint from = View();
    auto& studio = gl::Shared<Studio>();
    studio.seen.clear();
    studio.meshes.clear();
    studio.quads.Clear();
    studio.quads.SetSpace(from.ToClip(float(picture.Width()) / float(picture.Height())), true);
    for (Renderer* renderer : Renderer::Active()) {
        const Object& object = renderer->Owner();
        const bool isInLayers = (layers >> object.layer & 1) != 0;
        // Stages of an ObjectView stand far away in the same world. Lines may reach beyond their object.
        const bool isNear = (object.Position() - from.position).Length() < 2 * farPlane;
        if (isInLayers && isNear) studio.seen.push_back({renderer->SharedMaterial()->renderQueue, renderer});
    }
    std::ranges::stable_sort(studio.seen, {}, &Studio::Seen::queue); // for quads; meshes get another order
    for (const auto& seen : studio.seen) seen.renderer->Show(from, studio.meshes, studio.quads);
    if (!studio.renderer) studio.renderer = std::make_unique<SceneRenderer>(Quality());
    studio.renderer->Draw(picture, from, HallLight::For(Owner()), studio.meshes, hall, &studio.quads);
}

}
