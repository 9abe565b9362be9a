#include "engine/physics/PhysicsWorld.h"

#include <gtest/gtest.h>

#include <thread>

using namespace engine;

namespace {

// A ball that rolls into three skittles on a floor.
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
    // With `visit`, all are moved elsewhere and back between steps.
    std::vector<PhysicsPose> Throw(bool visit = false) {
        for (int step = 0; step < 60; step++) {
            if (visit) {
                std::vector<PhysicsPose> kept = Poses();
                ball.MoveTo({1, 1, 1}, {});
                for (auto& skittle : skittles) skittle->MoveTo({1, 0, -2}, {});
                ball.SetPose(kept[0]);
                for (int i = 0; i < 3; i++) skittles[i]->SetPose(kept[i + 1]);
            }
            world.Step(0.02f);
        }
        return Poses();
    }
};

}

TEST(PhysicsWorld, GivesTheSameBitsForTheSameThrow) {
    Alley alley;
    const std::vector<PhysicsPose> expected = alley.Throw();
    EXPECT_LT(alley.skittles[0]->Rotation().w, 0.9f) << "the first skittle should have fallen";
    alley.Reset();
    EXPECT_EQ(alley.Throw(), expected) << "after a restart";
    alley.Reset();
    EXPECT_EQ(alley.Throw(true), expected) << "when moved away and back between steps";

    std::vector<std::vector<PhysicsPose>> results(4);
    std::vector<std::thread> threads;
    for (auto& result : results) threads.emplace_back([&result] { result = Alley().Throw(); });
    for (std::thread& thread : threads) thread.join();
    for (auto& result : results) EXPECT_EQ(result, expected) << "in a fresh world on another thread";
}

// Where the ball happens to be at each step must not decide where it goes.
TEST(PhysicsWorld, NoSpeedAndNoStartIsLuckier) {
    float least = 180, most = 0; // degrees that the skittle flies to the side
    for (float speed = 5; speed < 8; speed += 0.25f)
        for (float start = 1; start < 1.1f; start += 0.01f) {
            PhysicsWorld world;
            PhysicsBody ball(world, {PhysicsShape::Sphere(0.1f)}, 3),
                skittle(world, {PhysicsShape::Sphere(0.06f)}, 0.7f);
            ball.MoveTo({0.08f, 2, -start}, {});
            ball.SetVelocity({0, 0, speed});
            skittle.MoveTo({0, 2 - 0.5f * 9.81f * (start / speed) * (start / speed), 0},
                           {}); // it waits where the ball falls
            skittle.Sleep();
            for (int step = 0; step < 20 && skittle.Velocity().z < 0.5f; step++) world.Step(0.02f);
            const float angle = ToDegrees(std::atan2(-skittle.Velocity().x, skittle.Velocity().z));
            least = std::min(least, angle);
            most = std::max(most, angle);
        }
    EXPECT_GT(least, 20);
    EXPECT_LT(most - least, 4);
}

TEST(PhysicsWorld, ForgetsHowABodyLayBefore) {
    const auto struckAtOnce = [](const Quat& before) {
        PhysicsWorld world;
        PhysicsBody rod(world, {PhysicsShape::Cylinder(0.05f, 0.4f, {0, 0.2f, 0})}, 0.7f);
        PhysicsBody ball(world, {PhysicsShape::Sphere(0.1f)}, 3);
        rod.MoveTo({0, 5, 0}, before);
        world.Step(0.02f);
        rod.MoveTo({}, {});
        rod.SetVelocity({});
        rod.Sleep();
        ball.MoveTo({0.02f, 0.35f, -0.14f}, {});
        ball.SetVelocity({0, 0, 5});
        world.Restart();
        world.Step(0.02f);
        return rod.Pose();
    };
    EXPECT_EQ(struckAtOnce({}), struckAtOnce(Quat::Euler({0, 0, 90})));
}

TEST(PhysicsWorld, ReportsContactsBeforeTheStepReturnsAndLetsThemDestroyBodies) {
    Alley alley;
    int hits = 0;
    alley.world.onContact = [&](const PhysicsContact& contact) {
        PhysicsBody* other = contact.first == &alley.ball ? contact.second : contact.first;
        if (contact.first != &alley.ball && contact.second != &alley.ball) return;
        if (other == &alley.floor) return;
        EXPECT_NEAR(contact.point.z, -0.05f, 0.05f);
        hits++;
        alley.skittles.clear();
    };
    while (hits == 0 && alley.ball.Position().z < 1) alley.world.Step(0.02f);
    EXPECT_EQ(hits, 1);
    EXPECT_LT(alley.ball.Position().z, 0) << "reported a step or more too late";
    alley.world.Step(0.02f);
}

TEST(PhysicsWorld, SwitchesBodiesWhileItRuns) {
    struct Case {
        const char* name;
        bool ballKinematic, skittleKinematic, trigger;
        bool reports, skittleMoves, ballPasses;
    };
    for (const Case& c :
         {Case{"both free", false, false, false, true, true, false},
          Case{"ball driven: heard, but nothing moves", true, false, false, true, false, true},
          Case{"both driven", true, true, false, false, false, true},
          Case{"skittle held", false, true, false, true, false, false},
          Case{"skittle a trigger", false, true, true, true, false, true}}) {
        Alley alley;
        PhysicsBody& skittle = *alley.skittles[0];
        alley.skittles[1]->SetActive(false);
        alley.skittles[2]->SetActive(false);
        alley.ball.SetKinematic(c.ballKinematic);
        skittle.SetKinematic(c.skittleKinematic);
        skittle.SetTrigger(c.trigger);
        bool reported = false;
        alley.world.onContact = [&](const PhysicsContact& contact) {
            if (contact.first == &alley.floor || contact.second == &alley.floor) return;
            reported = true;
            EXPECT_EQ(contact.trigger, c.trigger) << c.name;
        };
        const PhysicsPose before = skittle.Pose();
        for (int step = 1; step <= 20; step++) {
            if (c.ballKinematic) alley.ball.MoveTo({0, 0.1f, -1 + 0.1f * float(step)}, {});
            alley.world.Step(0.02f);
        }
        EXPECT_EQ(reported, c.reports) << c.name;
        EXPECT_EQ(skittle.Pose() != before, c.skittleMoves) << c.name;
        EXPECT_EQ(alley.ball.Velocity().z > 4.9f || alley.ball.Position().z > 0.9f, c.ballPasses) << c.name;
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

TEST(PhysicsWorld, KeepsVelocityAndSleepOfWhatIsMovedByHand) {
    Alley alley;
    alley.world.Step(0.02f);
    alley.ball.MoveTo({1, 0.1f, -1}, Quat::Euler({0, 40, 0}));
    alley.skittles[0]->MoveTo({1.5f, 0, 2}, {});
    EXPECT_NEAR(alley.ball.Velocity().z, 5, 1e-4);
    EXPECT_TRUE(alley.skittles[0]->IsAsleep());
    EXPECT_NEAR(alley.skittles[0]->Position().x, 1.5f, 1e-5);
    auto hit = alley.world.Raycast({1.5f, 0.15f, -3}, {1.5f, 0.15f, 3});
    EXPECT_EQ(hit.body, alley.skittles[0].get()) << "where it stands now";
    EXPECT_NEAR(hit.point.z, 1.95f, 1e-2);
}

TEST(PhysicsWorld, SweepingSurroundingsPushTheBall) {
    Alley alley;
    alley.ball.SetVelocity({});
    PhysicsBody bar(alley.world, {PhysicsShape::Box({0.1f, 0.4f, 1})});
    bar.SetBounce(0);
    bar.MoveTo({-0.5f, 0.2f, -1}, {});
    for (int step = 1; step <= 25; step++) {
        bar.SweepTo({-0.5f + 0.04f * float(step), 0.2f, -1}, {});
        alley.world.Step(0.02f);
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
    auto fallsFrom = [&](float degrees) {
        alley.Reset();
        skittle.MoveTo({0, 0.05f * std::sin(ToRadians(degrees)), 2}, Quat::Euler({degrees, 0, 0}));
        skittle.Wake();
        for (int step = 0; step < 250; step++) alley.world.Step(0.02f);
        EXPECT_TRUE(skittle.IsAsleep());
        return (skittle.Rotation() * Vec3::Up()).y < 0.9f;
    };
    EXPECT_TRUE(fallsFrom(21));
    skittle.SetCenterOfMass(Vec3{0, 0.08f, 0});
    EXPECT_FALSE(fallsFrom(21)) << "with a heavier foot";
}
