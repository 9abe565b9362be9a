#include "common/lane/ThrowSimulation.h"

#include "common/GameConstDefine.h"
#include "common/lane/ThrowChance.h"
#include "common/lane/ThrowUtil.h"
#include "engine/physics/Physics.h"

namespace game {

using namespace GameConstDefine;

using engine::PhysicsBody;
using engine::PhysicsShape;
using engine::Vec3;

namespace {
constexpr float kLongestRoll = 10, kLongestFall = 5; // seconds
constexpr float kPinHeight = 0.38f;
}

SimulatedThrow SimulatedThrow::AtHeadPin(float offset, float degrees, float speed, float acceleration) {
    constexpr float kRunUp = 1, kPinRadius = 0.0605f;
    SimulatedThrow thrown;
    const float reach = thrown.ballRadius + kPinRadius, angle = engine::ToRadians(degrees);
    const float time = kRunUp / (speed * std::cos(angle)), across = -speed * std::sin(angle);
    thrown.velocityZ = speed * std::cos(angle);
    thrown.velocityX = across - acceleration * time;
    thrown.acceleration = acceleration;
    thrown.position.x = offset - across * time + 0.5f * acceleration * time * time;
    thrown.position.z = kHeadPinZ - std::sqrt(reach * reach - offset * offset) - kRunUp;
    return thrown;
}

ThrowSimulation::ThrowSimulation(float pinMass) {
    SetLaneContacts(world);
    for (const LaneBox& box : LaneBoxes()) {
        lane.push_back(std::make_unique<PhysicsBody>(
            world, std::vector{PhysicsShape::Box(box.high - box.low, (box.low + box.high) * 0.5f)}));
        PhysicsBody& body = *lane.back();
        body.SetTag(box.tag);
        body.SetBounce(box.bounce);
        body.SetTrigger(box.use != LaneBox::Use::Solid);
        if (box.use == LaneBox::Use::Pit) pits.push_back(&body);
    }
    for (int i = 0; i < kPinCount; i++) {
        pins[i].body = std::make_unique<PhysicsBody>(world, PinShapes(), pinMass);
        PhysicsBody& body = *pins[i].body;
        body.SetTag(PIN_TAG);
        body.SetBounce(kPinBounce);
        body.SetCenterOfMass(kPinCenterOfMass);
        body.SetInertia(kPinInertia);
    }
    ball = std::make_unique<PhysicsBody>(world, std::vector{PhysicsShape::Sphere(kBallRadius)}, 1.f);
    ball->SetTag(BOWLING_BALL_TAG);
    ball->SetBounce(kBallBounce);
    ball->SetCanSleep(false);
    world.onContact = [this](const engine::PhysicsContact& contact) { OnContact(contact); };
}

ThrowSimulation::~ThrowSimulation() = default;

ThrowSimulation::Pin* ThrowSimulation::FindPin(const PhysicsBody* body) {
    auto found =
        std::find_if(pins.begin(), pins.end(), [&](const Pin& pin) { return pin.body.get() == body; });
    return found == pins.end() ? nullptr : &*found;
}

void ThrowSimulation::OnContact(const engine::PhysicsContact& contact) {
    for (auto [self, other] : {std::pair{contact.first, contact.second}, {contact.second, contact.first}}) {
        Pin* pin = FindPin(self);
        if (!pin && self != ball.get()) continue;
        if (std::find(pits.begin(), pits.end(), other) != pits.end()) self->SetActive(false);
        if (pin && (other == ball.get() || FindPin(other))) pin->touched = true;
        if (pin && other == ball.get()) ballHitPin = true;
        if (!pin && other->Tag() == GUTTER_TAG) ballInGutter = true;
    }
}

void ThrowSimulation::Reset(const SimulatedThrow& thrown) {
    ballHitPin = ballInGutter = false;
    for (int i = 0; i < kPinCount; i++) {
        Pin& pin = pins[i];
        pin.spot = GameUtil::GetPinPosition({}, {}, i, kPinGap) + PinSetting(thrown.chance, i);
        pin.touched = false;
        pin.body->SetActive(true);
        pin.body->MoveTo(pin.spot, {});
        pin.body->SetVelocity({});
        pin.body->SetAngularVelocity({});
        pin.body->Sleep();
    }
    ball->SetActive(true);
    ball->SetShapes({PhysicsShape::Sphere(thrown.ballRadius)});
    ball->SetMass(thrown.ballMass);
    ball->MoveTo({thrown.position.x, thrown.ballRadius, thrown.position.z}, {});
    ball->SetVelocity({thrown.velocityX, 0, thrown.velocityZ});
    ball->SetAngularVelocity({});
    world.Restart();
}

bool ThrowSimulation::IsFallen(const Pin& pin) const {
    if (!pin.touched) return false;
    if (!pin.body->IsActive()) return true;
    const Vec3 base = pin.body->Position(), top = base + pin.body->Rotation() * Vec3{0, kPinHeight, 0};
    return IsPinDown(base, top, {}, Vec3::Right(), LaneSize().halfWidth);
}

SimulatedResult ThrowSimulation::Run(const SimulatedThrow& thrown) {
    Reset(thrown);
    SimulatedResult result;
    auto isAtRest = [](const Pin& pin) { return !pin.body->IsActive() || pin.body->IsAsleep(); };
    for (float time = engine::Physics::kStep; time < kLongestRoll; time += engine::Physics::kStep) {
        if (!ballInGutter) ball->AddForce({thrown.ballMass * thrown.acceleration, 0, 0});
        world.Step(engine::Physics::kStep);
        result.steps++;
        if (result.hitTime < 0 && !ballHitPin) {
            if (ballInGutter || !ball->IsActive()) break;
            continue;
        }
        if (onStep) onStep(time);
        if (result.hitTime < 0) {
            result.hitTime = time;
        } else if (std::all_of(pins.begin(), pins.end(), isAtRest)) {
            result.sleepTime = time;
            break;
        } else if (time > result.hitTime + kLongestFall) {
            break;
        }
    }
    for (int i = 0; i < kPinCount; i++) {
        if (IsFallen(pins[i])) result.pinStatus |= 1 << i;
        if (!pins[i].touched)
            result.untouchedDrift =
                std::max(result.untouchedDrift, (pins[i].body->Position() - pins[i].spot).Length());
    }
    return result;
}

std::array<engine::PhysicsPose, kPinCount> ThrowSimulation::PinPoses() const {
    std::array<engine::PhysicsPose, kPinCount> poses;
    for (int i = 0; i < kPinCount; i++) poses[i] = pins[i].body->Pose();
    return poses;
}

}
