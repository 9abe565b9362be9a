#include "engine/base/Clock.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraRig.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

using engine::Quat;
using engine::Vec3;

namespace {

struct Span { // of angles
    float low = engine::kPi, high = -engine::kPi;
    void Take(float angle) {
        low = std::min(low, angle);
        high = std::max(high, angle);
    }
    float Half() const { return (high - low) / 2; }
    float TurnInto(float reach) const { return std::max(high - reach, 0.f) + std::min(low + reach, 0.f); }
};

}

// Whichever view is shown and whatever the window's shape, the whole rack is in the picture while the pins
// fall. And the camera feels the first hit, and goes slowly nearer to what is left.
class RackFraming final : public engine::Component {
public:
    static constexpr int kUpdateOrder = engine::CameraRig::kUpdateOrder + 1;

    void OnLateUpdate() override {
        const RegularBowlingScene* lane = RegularBowlingScene::Instance();
        if (!lane || !lane->centerFollowBall || lane->Setup().isLongField) return;
        constexpr float kFrom = 0.5f, kTo = 0.7f; // of the ball's way
        const float near = engine::Clamp01((lane->GetCenterBallRatio() - kFrom) / (kTo - kFrom));
        if (near == 0) return;
        Push(*lane);
        Frame(*lane, near * near * (3 - 2 * near));
        Owner().Need<engine::CameraRig>().TakeIn();
    }

private:
    void Push(const RegularBowlingScene& lane) {
        constexpr float kWay = 0.16f, kIn = 0.05f, kBack = 0.35f; // metres, seconds
        const PinList& pins = lane.Pins().bowlingPins();
        const bool isHit = std::ranges::any_of(pins, [](auto& pin) { return pin->isTouched; });
        sinceHit = isHit ? sinceHit + engine::Clock::FrameDelta() : 0;
        const float rest = engine::Clamp01(1 - (sinceHit - kIn) / kBack);
        constexpr float kCreep = 0.12f, kAfter = 0.6f, kLongest = 3; // metres a second, seconds
        const float way = kWay * std::min(sinceHit / kIn, 1.f) * rest * rest +
                          kCreep * std::clamp(sinceHit - kAfter, 0.f, kLongest);
        Owner().SetPosition(Owner().Position() + Owner().Forward() * way);
    }

    void Frame(const RegularBowlingScene& lane, float share) {
        constexpr float kInside = 0.93f; // of the picture
        const auto [across, up] = Extent(lane);
        auto& camera = Owner().Need<engine::Camera>();
        const float shape = float(engine::Screen::Width()) / float(engine::Screen::Height());
        const float lens = std::tan(engine::ToRadians(camera.lens) / 2);
        const float high =
            std::max({lens, std::tan(up.Half()) / kInside, std::tan(across.Half()) / kInside / shape});
        const float yaw = across.TurnInto(std::atan(high * shape * kInside));
        const float pitch = up.TurnInto(std::atan(high * kInside));
        camera.lens = engine::ToDegrees(2 * std::atan(engine::Lerp(lens, high, share)));
        Owner().SetRotation(Quat::AngleAxis(engine::ToDegrees(yaw) * share, Vec3::Up()) * Owner().Rotation() *
                            Quat::AngleAxis(-engine::ToDegrees(pitch) * share, Vec3::Right()));
    }

    // Of all pins as they were set up, seen from the camera.
    std::pair<Span, Span> Extent(const RegularBowlingScene& lane) const {
        constexpr float kHeight = 0.4f, kHalfWidth = 0.07f;
        const Quat toCamera = Owner().Rotation().Inverse();
        Span across, up;
        for (const auto& pin : lane.Pins().bowlingPins()) {
            const auto spot = lane.Pins().SpotOf(pin->pinIndex);
            if (!spot) continue;
            for (float height : {0.f, kHeight})
                for (float side : {-kHalfWidth, kHalfWidth}) {
                    const Vec3 corner = *spot + Vec3::Up() * height + lane.Axes().right * side;
                    const Vec3 seen = toCamera * (corner - Owner().Position());
                    across.Take(std::atan2(seen.x, seen.z));
                    up.Take(std::atan2(seen.y, seen.z));
                }
        }
        return {across, up};
    }

    float sinceHit = 0;
};
REGISTER_COMPONENT(RackFraming)

}
