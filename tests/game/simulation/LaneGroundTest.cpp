/*
 * Throws a ball down a lane of real scene objects and compares the outcome with ThrowSimulation,
 * then checks that a gutter makes itself known to the ball. SceneLane builds the lane and Throw
 * moves it on by a given number of steps. Physics is shared by the whole process, so the lane
 * stops its automatic steps while it lives and turns them on again at the end.
 */
#include "game/simulation/LaneGround.h"
#include "common/lane/ThrowSimulation.h"
#include "common/lane/ThrowUtil.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Scene.h"
#include "game/simulation/PinCollider.h"

#include <gtest/gtest.h>

using namespace game;
using engine::Object;
using engine::Vec3;

namespace {

// Sits on the ball, and knows the gutter that it has fallen into.
class GutterEar : public engine::Component {
public:
    void OnTriggerEnter(Object& other) override {
        if (other.tag == "Gutter") gutter = other;
    }
    // Empty until the ball enters a gutter; a later gutter replaces an earlier one.
    engine::Handle<Object> gutter;
};

// A lane of scene objects, as the game builds it.
struct SceneLane {
    static constexpr float kBallMass = 3.2f; // kg

    Object& ground = Object::Create("ground");
    Object& ball = Object::Create("ball");
    std::vector<Object*> pins;

    SceneLane() {
        engine::Physics::SetAutomatic(false);
        SetLaneContacts(engine::Physics::World());
        ground.Add<LaneGround>();
        for (int i = 0; i < 10; i++) {
            // Created inactive and switched on only when collider, mass and place are set, so that
            // physics never sees it half built.
            Object& pin = *pins.emplace_back(&Object::Create("pin", nullptr, false));
            pin.tag = "Pin";
            pin.Add<PinCollider>();
            auto& body = pin.Add<engine::RigidBody>().Body();
            body.SetMass(0.75f);
            pin.SetPosition(GameUtil::GetPinPosition(ground.Position(), {}, i, kPinGap));
            pin.SetActive(true);
            // Asleep until something touches it, which lets a test tell that a pin was never hit.
            body.Sleep();
        }
        ball.tag = "Ball";
        ball.Add<engine::SphereCollider>().SetBounce(kBallBounce);
        ball.SetLocalScale(Vec3::One() * 0.22f); // radius 0.5 by default
        auto& body = ball.Add<engine::RigidBody>().Body();
        body.SetMass(kBallMass);
        body.SetCanSleep(false);
    }
    ~SceneLane() {
        engine::World::Quit();
        engine::Physics::SetAutomatic(true);
    }
    void Throw(const SimulatedThrow& thrown, int steps) {
        // 0.11 is the ball's radius, 0.5 * 0.22, so it starts just touching the ground.
        ball.SetPosition(ground.Position() + Vec3{thrown.position.x, 0.11f, thrown.position.z});
        auto& body = ball.Need<engine::RigidBody>().Body();
        body.SetVelocity({thrown.velocityX, 0, thrown.velocityZ});
        engine::Physics::Restart();
        for (int step = 0; step < steps; step++) {
            // Force is mass times acceleration, so the ball's mass cancels out. It is added anew
            // before each step.
            body.AddForce({kBallMass * thrown.acceleration, 0, 0});
            engine::Physics::Step();
        }
    }
};
}

TEST(LaneGround, BehavesAsTheSimulationToTheBit) {
    const SimulatedThrow thrown = SimulatedThrow::AtHeadPin(0.07f, 5, 6.5f, -0.6f);
    ThrowSimulation simulation;
    const SimulatedResult result = simulation.Run(thrown);
    // Ten bits for ten pins, all of them down, so each pin has really moved before the poses are
    // compared.
    ASSERT_EQ(result.pinStatus, 0x3ff);
    SceneLane lane;
    lane.Throw(thrown, result.steps);
    for (int i = 0; i < 10; i++) {
        // Compared exactly, without a tolerance: a change to the contacts, masses or order of
        // steps on one side has to be made on the other too.
        EXPECT_EQ(lane.pins[i]->Need<engine::RigidBody>().Body().Pose(), simulation.PinPoses()[i]);
        const Vec3 base = lane.pins[i]->Position(), top = lane.pins[i]->ToWorld({0, 0.38f, 0});
        EXPECT_TRUE(!lane.pins[i]->IsActive() || IsPinDown(base, top, {}, Vec3::Right(), 0.6f));
    }
    EXPECT_FALSE(lane.ball.IsActive()) << "taken away in the pit";
}

TEST(LaneGround, TellsWhichGutterTheBallFellInto) {
    SceneLane lane;
    auto& ear = lane.ball.Add<GutterEar>();
    SimulatedThrow thrown;
    // Starts left of the middle and drifts further left, so it leaves the lane before the pins,
    // and pin 6 sleeps on.
    thrown.position = {-0.4f, 0, -8};
    thrown.velocityX = -0.5f;
    thrown.velocityZ = 6;
    lane.Throw(thrown, 100);
    ASSERT_TRUE(ear.gutter);
    EXPECT_EQ(ear.gutter->name, "gutter-left");
    EXPECT_NEAR(ear.gutter->Position().x, -0.725f, 1e-4);
    EXPECT_TRUE(lane.pins[6]->Need<engine::RigidBody>().Body().IsAsleep());
}
