#include "engine/base/Clock.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/CameraRig.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

using engine::Quat;
using engine::Vec3;

namespace {

// A range of angles, seen from the camera: 0 is straight ahead.
struct Span {
    float low = engine::kPi, high = -engine::kPi;
    void Take(float angle) {
        low = std::min(low, angle);
        high = std::max(high, angle);
    }
    float Half() const { return (high - low) / 2; }
    // How far the camera has to turn for the range to lie within `reach` to both sides.
    float TurnInto(float reach) const { return std::max(high - reach, 0.f) + std::min(low + reach, 0.f); }
};
struct Extents {
    Span across, up;
};

}

// Corrects the camera after its rig has moved it, from when the ball comes near the pins until the next
// throw: in each view and each shape of the window, the whole rack is in the picture while pins fall. The
// first hit pushes the camera, which then creeps nearer to what is left. The layout of the game's cameras
// puts this beside the rig.
class RackFraming final : public engine::Component {
public:
    static constexpr int kUpdateOrder = engine::CameraRig::kUpdateOrder + 1;

    void OnLateUpdate() override {
        const RegularBowlingScene* lane = RegularBowlingScene::Instance();
        if (!lane || !lane->centerFollowBall || lane->Setup().isLongField) return;
        // It sets in smoothly between these shares of the ball's way.
        constexpr float kBegins = 0.5f, kIsWhole = 0.7f;
        const float near = engine::Clamp01((lane->GetCenterBallRatio() - kBegins) / (kIsWhole - kBegins));
        if (near == 0) return;
        MoveNearer(*lane);
        Frame(*lane, near * near * (3 - 2 * near)); // a smooth step
        // Blends begin from here, but the next frame from the rig's own pose.
        Owner().Need<engine::CameraRig>().AdoptPose();
    }

private:
    void MoveNearer(const RegularBowlingScene& lane) {
        constexpr float kPush = 0.16f; // metres
        constexpr float kPushSeconds = 0.05f, kBackSeconds = 0.35f;
        constexpr float kCreepSpeed = 0.12f; // metres a second
        constexpr float kSecondsUntilCreep = 0.6f, kCreepSeconds = 3;
        const PinList& pins = lane.Pins().bowlingPins();
        const bool isHit = std::ranges::any_of(pins, [](auto& pin) { return pin->isTouched; });
        sinceHit = isHit ? sinceHit + engine::Clock::FrameDelta() : 0;
        const float rest = engine::Clamp01(1 - (sinceHit - kPushSeconds) / kBackSeconds);
        const float push = kPush * std::min(sinceHit / kPushSeconds, 1.f) * rest * rest;
        const float creep = kCreepSpeed * std::clamp(sinceHit - kSecondsUntilCreep, 0.f, kCreepSeconds);
        Owner().SetPosition(Owner().Position() + Owner().Forward() * (push + creep));
    }

    // Widens the lens and turns the camera as far as the rack needs it; of that, only this share.
    void Frame(const RegularBowlingScene& lane, float share) {
        constexpr float kInside = 0.93f; // the part of the picture that the rack may fill
        const auto [across, up] = Extent(lane);
        auto& camera = Owner().Need<engine::Camera>();
        const float shape = float(engine::Screen::Width()) / float(engine::Screen::Height());
        // Tangents of half the picture's angle from top to bottom: as it is, and as the rack needs it.
        const float lens = std::tan(engine::ToRadians(camera.lens) / 2);
        const float high =
            std::max({lens, std::tan(up.Half()) / kInside, std::tan(across.Half()) / kInside / shape});
        const float yaw = across.TurnInto(std::atan(high * shape * kInside));
        const float pitch = up.TurnInto(std::atan(high * kInside));
        camera.lens = engine::ToDegrees(2 * std::atan(engine::Lerp(lens, high, share)));
        Owner().SetRotation(Quat::AngleAxis(engine::ToDegrees(yaw) * share, Vec3::Up()) * Owner().Rotation() *
                            Quat::AngleAxis(-engine::ToDegrees(pitch) * share, Vec3::Right()));
    }

    // Where the camera sees all pins as they were set up, always in front of it.
    Extents Extent(const RegularBowlingScene& lane) const {
        constexpr float kPinHeight = 0.4f, kPinHalfWidth = 0.07f;
        const Quat toCamera = Owner().Rotation().Inverse();
        Span across, up;
        for (const auto& pin : lane.Pins().bowlingPins()) {
            const auto spot = lane.Pins().SpotOf(pin->pinIndex);
            if (!spot) continue;
            for (float height : {0.f, kPinHeight})
                for (float side : {-kPinHalfWidth, kPinHalfWidth}) {
                    const Vec3 corner = *spot + Vec3::Up() * height + lane.Axes().right * side;
                    const Vec3 seen = toCamera * (corner - Owner().Position());
                    across.Take(std::atan2(seen.x, seen.z));
                    up.Take(std::atan2(seen.y, seen.z));
                }
        }
        return {across, up};
    }

    float sinceHit = 0; // seconds; 0 until a pin is touched
};
REGISTER_COMPONENT(RackFraming)

}
