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

std::vector<Camera*> cameras;
std::optional<RenderQuality> quality;

// Lives as long as the graphics; the lists are kept between frames.
struct Studio {
    std::unique_ptr<SceneRenderer> renderer;
    std::vector<MeshItem> meshes;
    std::vector<std::tuple<int, std::size_t, Renderer*>> seen; // by render queue, then age
    Batch quads;
    QualityChoice choice{HasFastGraphics() ? RenderQuality{} : RenderQuality::Plain()};
    DrawTimer timer;

    void Draw(RenderTarget& picture, const Viewpoint& from, const Environment& environment, bool hall) {
        if (!renderer) renderer = std::make_unique<SceneRenderer>(Camera::Quality());
        renderer->Draw(picture, from, environment, meshes, hall, &quads);
    }
    void KeepUp() {
        if (quality) return;
        const double frame = double(Clock::RealDelta()) * 1e3;
        const std::optional<double> drawing = timer.TakeMilliseconds();
        if (timer.HasClock() ? !drawing || !choice.NoteDrawing(*drawing) : !choice.NoteFrame(frame)) return;
        LogInfo("drawing takes ", drawing.value_or(frame), " ms: a plainer picture from now on");
        renderer.reset();
    }
};

}

const bool Camera::drawing = (World::AddStep(Phase::Render, "cameras", DrawAll), true);

const RenderQuality& Camera::Quality() { return quality ? *quality : gl::Shared<Studio>().choice.Now(); }

void Camera::SetQuality(RenderQuality newQuality) {
    quality = newQuality;
    if (HasGraphics()) gl::Shared<Studio>().renderer.reset();
}

void Camera::OnEnable() {
    auto later = std::ranges::upper_bound(cameras, order, {}, [](Camera* camera) { return camera->order; });
    cameras.insert(later, this);
}

void Camera::OnDisable() { std::erase(cameras, this); }

Viewpoint Camera::View() const { return {Owner().Position(), Owner().Rotation(), lens, nearPlane, farPlane}; }

Vec2 Camera::PictureSize() const {
    return textureSize.x > 0 ? textureSize : Vec2{float(Screen::Width()), float(Screen::Height())};
}

Vec3 Camera::WorldToScreen(Vec3 world) const {
    Vec2 size = PictureSize();
    Vec4 clip = View().ToClip(size.x / size.y).Project(world);
    float depth = std::abs(clip.w) > 1e-6f ? clip.w : 1e-6f;
    return {(clip.x / depth + 1) / 2 * size.x, (clip.y / depth + 1) / 2 * size.y, clip.w};
}

Vec3 Camera::ScreenToWorld(Vec3 screen) const {
    Vec2 size = PictureSize();
    float reach = std::tan(ToRadians(lens) / 2) * screen.z;
    Vec3 local{(screen.x / size.x * 2 - 1) * reach * size.x / size.y, (screen.y / size.y * 2 - 1) * reach,
               screen.z};
    return Owner().Position() + Owner().Rotation() * local;
}

void Camera::Draw(RenderTarget& picture) {
    Viewpoint from = View();
    auto& studio = gl::Shared<Studio>();
    studio.meshes.clear();
    studio.quads.SetSpace(from.ToClip(float(picture.Width()) / float(picture.Height())), true);
    studio.seen.clear();
    const Vec3 eye = Owner().Position();
    auto isNear = [&](const Renderer& renderer) { // stages of other views are not
        return (renderer.Owner().Position() - eye).Length() < 2 * farPlane;
    };
    for (Renderer* renderer : Renderer::Active())
        if (layers >> renderer->Owner().layer & 1 && isNear(*renderer))
            studio.seen.emplace_back(renderer->SharedMaterial()->renderQueue, studio.seen.size(), renderer);
    std::ranges::sort(studio.seen);
    for (auto& [queue, age, renderer] : studio.seen) renderer->Show(from, studio.meshes, studio.quads);
    studio.Draw(picture, from, HallLight::Find(Owner()), hall);
}

void Camera::DrawAll() {
    if (!HasGraphics()) return;
    auto& studio = gl::Shared<Studio>();
    studio.KeepUp(); // first, as the screen's picture depends on it
    RenderTarget* screen = Screen::Picture();
    studio.timer.Begin();
    screen->Clear({0, 0, 0, 1});
    for (Camera* camera : cameras) {
        if (camera->textureSize.x <= 0) {
            camera->Draw(*screen);
            continue;
        }
        int width = int(camera->textureSize.x), height = int(camera->textureSize.y);
        auto& target = camera->target;
        // A plain picture, too, has smooth edges against the window around it.
        const int samples = Quality().samples ? 0 : RenderQuality().samples;
        if (!target || target->Width() != width || target->Height() != height ||
            bool(target->Samples()) != bool(samples))
            target = std::make_unique<RenderTarget>(width, height, RenderTarget::Options{.samples = samples});
        target->Clear({0, 0, 0, 0});
        camera->Draw(*target);
        target->Finish();
    }
    studio.timer.End();
}

}
