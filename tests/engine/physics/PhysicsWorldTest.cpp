#include "engine/physics/PhysicsWorld.h"

#include <gtest/gtest.h>
#include <thread>

using namespace engine;

namespace {

constexpr float kStepSeconds = 0.02f;

// A floor on which a ball rolls along z, with three skittles in its way: the first one at 0, the others
// behind it and beside its path.
struct Alley {
    PhysicsWorld world;
    PhysicsBody floor{world, {PhysicsShape::Box({4, 1, 8}, {0, -0.5f, 0})}};
    PhysicsBody ball{world, {PhysicsShape::Sphere(0.1f)}, 3};
    std::vector<std::unique_ptr<PhysicsBody>> skittles;

    Alley() {
        floor.SetTag("Floor");
        ball.SetTag("Ball");
        ball.SetCanSleep(false);
        world.SetFriction("Ball", "Floor", 0);
        for (int i = 0; i < 3; i++)
            skittles.push_back(std::make_unique<PhysicsBody>(
                world, std::vector{PhysicsShape::Cylinder(0.05f, 0.3f, {0, 0.15f, 0})}, 0.7f));
        Reset();
    }
    void Reset() {
        for (int i = 0; i < 3; i++) {
            skittles[i]->MoveTo({0.02f + 0.15f * i, 0, 0.2f * i}, {});
            skittles[i]->SetVelocity({});
            skittles[i]->SetAngularVelocity({});
            skittles[i]->Sleep();
        }
        ball.MoveTo({0, 0.1f, -1}, {});
        ball.SetVelocity({0, 0, 5});
        ball.SetAngularVelocity({});
        world.Restart();
    }
    std::vector<PhysicsPose> Poses() const {
        std::vector<PhysicsPose> poses{ball.Pose()};
        for (auto& skittle : skittles) poses.push_back(skittle->Pose());
        return poses;
    }
    void MoveAllAwayAndBack() {
        const std::vector<PhysicsPose> before = Poses();
        ball.MoveTo({1, 1, 1}, {});
        for (auto& skittle : skittles) skittle->MoveTo({1, 0, -2}, {});
        ball.SetPose(before[0]);
        for (int i = 0; i < 3; i++) skittles[i]->SetPose(before[i + 1]);
    }
    void Step() { world.Step(kStepSeconds); }
    // Gives where all lie in the end.
    std::vector<PhysicsPose> Throw() {
        for (int step = 0; step < 60; step++) Step();
        return Poses();
    }
};

// ---- the same throw always ends in the same way

TEST(PhysicsWorld, GivesTheSameBitsForTheSameThrow) {
    Alley alley;
    const std::vector<PhysicsPose> expected = alley.Throw();
    EXPECT_LT(alley.skittles[0]->Rotation().w, 0.9f) << "the first skittle should have fallen";
    alley.Reset();
    EXPECT_EQ(alley.Throw(), expected);
}

TEST(PhysicsWorld, MovingBodiesAwayAndBackLeavesNoTrace) {
    Alley alley;
    for (int step = 0; step < 60; step++) {
        alley.MoveAllAwayAndBack();
        alley.Step();
    }
    EXPECT_EQ(alley.Poses(), Alley().Throw());
}

TEST(PhysicsWorld, EachWorldMayRunOnAThreadOfItsOwn) {
    std::vector<std::vector<PhysicsPose>> results(4);
    std::vector<std::thread> threads;
    for (auto& result : results) threads.emplace_back([&result] { result = Alley().Throw(); });
    for (std::thread& thread : threads) thread.join();
    const std::vector<PhysicsPose> expected = Alley().Throw();
    for (const auto& result : results) EXPECT_EQ(result, expected);
}

// The ball hits a skittle a little beside its middle. Where it happens to be at each step must not decide how
// far to the side the skittle flies.
TEST(PhysicsWorld, NoSpeedAndNoStartIsLuckier) {
    float least = 180, most = 0; // degrees
    for (float speed = 5; speed < 8; speed += 0.25f)
        for (float distance = 1; distance < 1.1f; distance += 0.01f) {
            PhysicsWorld world;
            PhysicsBody ball(world, {PhysicsShape::Sphere(0.1f)}, 3);
            PhysicsBody skittle(world, {PhysicsShape::Sphere(0.06f)}, 0.7f);
            ball.MoveTo({0.08f, 2, -distance}, {});
            ball.SetVelocity({0, 0, speed});
            const float fallen = 0.5f * 9.81f * (distance / speed) * (distance / speed); // when it gets there
            skittle.MoveTo({0, 2 - fallen, 0}, {});
            skittle.Sleep();
            for (int step = 0; step < 20 && skittle.Velocity().z < 0.5f; step++) world.Step(kStepSeconds);
            const float angle = ToDegrees(std::atan2(-skittle.Velocity().x, skittle.Velocity().z));
            least = std::min(least, angle);
            most = std::max(most, angle);
        }
    EXPECT_GT(least, 20);
    EXPECT_LT(most - least, 4);
}

TEST(PhysicsWorld, ForgetsHowABodyLayBefore) {
    const auto poseOnceHit = [](const Quat& before) { // a step after the ball has struck the rod
        PhysicsWorld world;
        PhysicsBody rod(world, {PhysicsShape::Cylinder(0.05f, 0.4f, {0, 0.2f, 0})}, 0.7f);
        PhysicsBody ball(world, {PhysicsShape::Sphere(0.1f)}, 3);
        rod.MoveTo({0, 5, 0}, before);
        world.Step(kStepSeconds);
        rod.MoveTo({}, {});
        rod.SetVelocity({});
        rod.Sleep();
        ball.MoveTo({0.02f, 0.35f, -0.14f}, {});
        ball.SetVelocity({0, 0, 5});
        world.Restart();
        world.Step(kStepSeconds);
        return rod.Pose();
    };
    EXPECT_EQ(poseOnceHit({}), poseOnceHit(Quat::Euler({0, 0, 90})));
}

// ---- contacts

TEST(PhysicsWorld, ReportsContactsBeforeTheStepReturnsAndLetsThemDestroyBodies) {
    Alley alley;
    int hits = 0;
    alley.world.onContact = [&](const PhysicsContact& contact) {
        const bool isBalls = contact.first == &alley.ball || contact.second == &alley.ball;
        const bool isFloors = contact.first == &alley.floor || contact.second == &alley.floor;
        if (!isBalls || isFloors) return;
        EXPECT_NEAR(contact.point.z, -0.05f, 0.05f);
        hits++;
        alley.skittles.clear();
    };
    while (hits == 0 && alley.ball.Position().z < 1) alley.Step();
    EXPECT_EQ(hits, 1);
    EXPECT_LT(alley.ball.Position().z, 0) << "reported a step or more too late";
    alley.Step();
}

// The ball against one skittle, while code moves or holds one of them.
TEST(PhysicsWorld, SwitchesBodiesWhileItRuns) {
    const struct {
        const char* name;
        bool isBallDriven, isSkittleHeld, isSkittleTrigger; // what they are
        bool isReported, movesSkittle, ballPasses;          // what comes of it
    } cases[] = {
        {"both free", false, false, false, true, true, false},
        {"ball driven: heard, but nothing moves", true, false, false, true, false, true},
        {"both driven", true, true, false, false, false, true},
        {"skittle held", false, true, false, true, false, false},
        {"skittle a trigger", false, true, true, true, false, true},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        Alley alley;
        PhysicsBody& skittle = *alley.skittles[0];
        alley.skittles[1]->SetActive(false);
        alley.skittles[2]->SetActive(false);
        alley.ball.SetKinematic(each.isBallDriven);
        skittle.SetKinematic(each.isSkittleHeld);
        skittle.SetTrigger(each.isSkittleTrigger);
        bool isReported = false;
        alley.world.onContact = [&](const PhysicsContact& contact) {
            if (contact.first == &alley.floor || contact.second == &alley.floor) return;
            isReported = true;
            EXPECT_EQ(contact.trigger, each.isSkittleTrigger);
        };
        const PhysicsPose before = skittle.Pose();
        for (int step = 1; step <= 20; step++) {
            if (each.isBallDriven) alley.ball.MoveTo({0, 0.1f, -1 + 0.1f * float(step)}, {});
            alley.Step();
        }
        EXPECT_EQ(isReported, each.isReported);
        EXPECT_EQ(skittle.Pose() != before, each.movesSkittle);
        const bool hasFullSpeed = alley.ball.Velocity().z > 4.9f, isBehind = alley.ball.Position().z > 0.9f;
        EXPECT_EQ(hasFullSpeed || isBehind, each.ballPasses);
    }
}

TEST(PhysicsWorld, LetsBodiesPassThatIgnoreEachOther) {
    Alley alley;
    for (auto& skittle : alley.skittles) skittle->SetTag("Pin");
    alley.world.IgnoreContacts("Ball", "Pin");
    alley.world.onContact = [&](const PhysicsContact& contact) {
        EXPECT_EQ(contact.first, &alley.floor) << "nothing else touches anything";
    };
    alley.Throw();
    EXPECT_NEAR(alley.ball.Velocity().z, 5, 1e-3f);
    EXPECT_TRUE(alley.skittles[0]->IsAsleep());
}

// ---- what code moves

TEST(PhysicsWorld, KeepsVelocityAndSleepOfWhatIsMovedByHand) {
    Alley alley;
    alley.Step();
    alley.ball.MoveTo({1, 0.1f, -1}, Quat::Euler({0, 40, 0}));
    alley.skittles[0]->MoveTo({1.5f, 0, 2}, {});
    EXPECT_NEAR(alley.ball.Velocity().z, 5, 1e-4);
    EXPECT_TRUE(alley.skittles[0]->IsAsleep());
    EXPECT_NEAR(alley.skittles[0]->Position().x, 1.5f, 1e-5);
}

TEST(PhysicsWorld, RaysMeetABodyWhereItWasMoved) {
    Alley alley;
    alley.Step();
    alley.skittles[0]->MoveTo({1.5f, 0, 2}, {});
    const PhysicsWorld::Hit hit = alley.world.Raycast({1.5f, 0.15f, -3}, {1.5f, 0.15f, 3});
    EXPECT_EQ(hit.body, alley.skittles[0].get());
    EXPECT_NEAR(hit.point.z, 1.95f, 1e-2) << "its front";
}

TEST(PhysicsWorld, SweepingSurroundingsPushTheBall) {
    Alley alley;
    alley.ball.SetVelocity({});
    PhysicsBody bar(alley.world, {PhysicsShape::Box({0.1f, 0.4f, 1})});
    bar.SetBounce(0);
    bar.MoveTo({-0.5f, 0.2f, -1}, {});
    for (int step = 1; step <= 25; step++) {
        bar.SweepTo({-0.5f + 0.04f * float(step), 0.2f, -1}, {});
        alley.Step();
    }
    EXPECT_NEAR(bar.Position().x, 0.5f, 1e-5);
    EXPECT_NEAR(alley.ball.Velocity().x, 2, 0.1f) << "as fast as the bar";
    EXPECT_GT(alley.ball.Position().x, 0.6f);
}

TEST(PhysicsWorld, WhatLeansRocksBackOrFallsAndThenSleeps) {
    Alley alley;
    alley.world.SetFriction("", "Floor", 0.3f, 0.003f);
    alley.ball.SetActive(false);
    PhysicsBody& skittle = *alley.skittles[0];
    const auto fallsFrom = [&](float degrees) {
        alley.Reset();
        skittle.MoveTo({0, 0.05f * std::sin(ToRadians(degrees)), 2}, Quat::Euler({degrees, 0, 0}));
        skittle.Wake();
        for (int step = 0; step < 250; step++) alley.Step();
        EXPECT_TRUE(skittle.IsAsleep());
        const bool isUpright = (skittle.Rotation() * Vec3::Up()).y >= 0.9f;
        return !isUpright;
    };
    EXPECT_TRUE(fallsFrom(21));
    skittle.SetCenterOfMass(Vec3{0, 0.08f, 0});
    EXPECT_FALSE(fallsFrom(21)) << "with a heavier foot";
}

}
