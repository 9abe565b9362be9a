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

SimulatedThrow SimulatedThrow::AtHeadPin(float offset, float degrees, float speed, float acceleration) {
    constexpr float kRunUp = 1; // how far before the pin the throw begins
    SimulatedThrow thrown;
    const float reach = thrown.ballRadius + kPinRadius; // between the two centres as they meet
    const float angle = engine::ToRadians(degrees);
    const float time = kRunUp / (speed * std::cos(angle)); // until they meet
    const float across = -speed * std::sin(angle);         // the sideways speed then
    thrown.velocityZ = speed * std::cos(angle);
    thrown.velocityX = across - acceleration * time;
    thrown.acceleration = acceleration;
    thrown.position.x = offset - across * time + 0.5f * acceleration * time * time;
    thrown.position.z = kHeadPinZ - std::sqrt(reach * reach - offset * offset) - kRunUp;
    return thrown;
}

ThrowSimulation::ThrowSimulation(float pinMass, float pinBounce, int pinCount, const LaneSize& size)
    : halfWidth(size.halfWidth), pins(std::size_t(pinCount)) {
    SetLaneContacts(world);
    for (const LaneBox& box : LaneBoxes(size)) {
        lane.push_back(std::make_unique<PhysicsBody>(
            world, std::vector{PhysicsShape::Box(box.high - box.low, (box.low + box.high) * 0.5f)}));
        PhysicsBody& body = *lane.back();
        body.SetTag(box.tag);
        body.SetBounce(box.bounce);
        body.SetTrigger(box.use != LaneBox::Use::Solid);
        if (box.use == LaneBox::Use::Pit) pits.push_back(&body);
    }
    for (Pin& pin : pins) {
        pin.body = std::make_unique<PhysicsBody>(world, PinShapes(), pinMass);
        PhysicsBody& body = *pin.body;
        body.SetTag(PIN_TAG);
        body.SetBounce(pinBounce);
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
    OnTouched(*contact.first, *contact.second, contact.point);
    OnTouched(*contact.second, *contact.first, contact.point);
}

void ThrowSimulation::OnTouched(PhysicsBody& body, const PhysicsBody& by, Vec3 point) {
    Pin* pin = FindPin(&body);
    if (!pin && &body != ball.get()) return; // a part of the lane
    if (std::ranges::count(pits, &by) > 0) body.SetActive(false);
    if (!pin) {
        if (by.Tag() == GUTTER_TAG) isBallInGutter = true;
        return;
    }
    const bool isByBall = &by == ball.get();
    if (isByBall || FindPin(&by)) pin->isTouched = true;
    if (isByBall && !hasBallHitPin) {
        hasBallHitPin = true;
        touchPoint = point;
    }
}

void ThrowSimulation::Begin(const SimulatedThrow& thrown, std::span<const StandingPin> standing) {
    hasBallHitPin = false;
    isBallInGutter = false;
    acceleration = thrown.acceleration;
    for (Pin& pin : pins) {
        pin.isTouched = false;
        pin.body->SetActive(false);
    }
    for (const StandingPin& place : standing) {
        Pin& pin = pins.at(place.pinIndex);
        pin.spot = place.position;
        pin.body->SetActive(true);
        pin.body->MoveTo(place.position, place.rotation);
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

void ThrowSimulation::Step() {
    if (!isBallInGutter) ball->AddForce({ball->Mass() * acceleration, 0, 0});
    world.Step(engine::Physics::kStep);
}

bool ThrowSimulation::IsFallen(int index, float upright) const {
    const Pin& pin = pins.at(index);
    if (!pin.isTouched) return false;
    if (!pin.body->IsActive()) return true;
    const Vec3 base = pin.body->Position(), top = base + pin.body->Rotation() * Vec3{0, kPinHeight, 0};
    return IsPinDown(base, top, {}, Vec3::Right(), halfWidth, upright);
}

SimulatedResult ThrowSimulation::Run(const SimulatedThrow& thrown) {
    std::array<StandingPin, kPinCount> rack;
    for (int i = 0; i < kPinCount; i++)
        rack[i] = {i, GameUtil::GetPinPosition({}, {}, i, kPinGap) + PinSetting(thrown.chance, i)};
    Begin(thrown, rack);
    SimulatedResult result;
    for (float time = engine::Physics::kStep; time < kLongestRoll; time += engine::Physics::kStep) {
        Step();
        result.steps++;
        if (!hasBallHitPin) {
            if (isBallInGutter || !ball->IsActive()) break;
            continue;
        }
        if (onStep) onStep(time);
        const bool isFirstHit = result.hitTime < 0;
        if (isFirstHit) {
            result.hitTime = time;
        } else if (AreAllAtRest()) {
            result.sleepTime = time;
            break;
        } else if (time > result.hitTime + kLongestFall) {
            break;
        }
    }
    JudgePins(result);
    return result;
}

void ThrowSimulation::JudgePins(SimulatedResult& result) const {
    for (int i = 0; i < kPinCount; i++) {
        const Pin& pin = pins.at(i);
        if (IsFallen(i)) result.pinStatus |= 1 << i;
        if (pin.isTouched) continue;
        const float drift = (pin.body->Position() - pin.spot).Length();
        result.untouchedDrift = std::max(result.untouchedDrift, drift);
    }
}

std::array<engine::PhysicsPose, kPinCount> ThrowSimulation::PinPoses() const {
    std::array<engine::PhysicsPose, kPinCount> poses;
    for (int i = 0; i < kPinCount; i++) poses[i] = pins.at(i).body->Pose();
    return poses;
}

}
