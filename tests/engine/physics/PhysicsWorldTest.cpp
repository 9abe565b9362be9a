/*
 * Plays small throws in a PhysicsWorld step by step and compares poses, speeds, sleep and reported
 * contacts with what geometry predicts. The fixture gives a test an Alley of its own, where Reset
 * lines up ball and skittles and Step or Throw lets time pass, 0.02 s a step. Tests of
 * repeatability compare poses exactly: the same start must give the same end, whatever was moved
 * before and whichever thread runs it. Others build a bare world, or set onContact, which is
 * called while a step is still under way.
 */
#include "engine/physics/PhysicsWorld.h"

#include <gtest/gtest.h>
#include <thread>

using namespace engine;

namespace {

constexpr float kStepSeconds = 0.02f;

// A floor on which a ball rolls along z, with three skittles in its way: the first one at 0, the others
// behind it and beside its path.
struct Alley {
    static constexpr int kSkittles = 3;
    // Stands before the bodies, which are built with it. Members are destroyed in reverse order,
    // so the bodies go first and the world last.
    PhysicsWorld world;
    PhysicsBody floor{world, {PhysicsShape::Box({4, 1, 8}, {0, -0.5f, 0})}};
    PhysicsBody ball{world, {PhysicsShape::Sphere(0.1f)}, 3};
    std::vector<std::unique_ptr<PhysicsBody>> skittles;

    Alley() {
        floor.SetTag("Floor");
        ball.SetTag("Ball");
        ball.SetCanSleep(false);
        world.SetFriction("Ball", "Floor", 0);
        for (int i = 0; i < kSkittles; i++)
            skittles.push_back(std::make_unique<PhysicsBody>(
                world, std::vector{PhysicsShape::Cylinder(0.05f, 0.3f, {0, 0.15f, 0})}, 0.7f));
        Reset();
    }
    void Reset() {
        for (int i = 0; i < kSkittles; i++) {
            // The ball's radius and a skittle's add up to 0.15. Rolling along x = 0, the ball
            // therefore meets the first skittle at x = 0.02 and would just miss the second at
            // 0.17, unless something turns it aside.
            skittles[i]->MoveTo({0.02f + 0.15f * i, 0, 0.2f * i}, {});
            skittles[i]->SetVelocity({});
            skittles[i]->SetAngularVelocity({});
            skittles[i]->Sleep();
        }
        ball.MoveTo({0, 0.1f, -1}, {});
        ball.SetVelocity({0, 0, 5});
        ball.SetAngularVelocity({});
        // Comes last, when all lie in place, so that the next throw begins just as the first one
        // did.
        world.Restart();
    }
    std::vector<PhysicsPose> Poses() const { // of the ball, then of the skittles
        std::vector<PhysicsPose> poses{ball.Pose()};
        for (auto& skittle : skittles) poses.push_back(skittle->Pose());
        return poses;
    }
    void MoveAllAwayAndBack() {
        const std::vector<PhysicsPose> before = Poses();
        ball.MoveTo({1, 1, 1}, {});
        // The skittles may all share one spot, as no step runs before they are put back. Entry 0
        // of the poses is the ball's, hence i + 1 for skittle i.
        for (auto& skittle : skittles) skittle->MoveTo({1, 0, -2}, {});
        ball.SetPose(before[0]);
        for (int i = 0; i < kSkittles; i++) skittles[i]->SetPose(before[i + 1]);
    }
    void Step(int count = 1) {
        for (int step = 0; step < count; step++) world.Step(kStepSeconds);
    }
    static constexpr int kStepsOfAThrow = 60;
    // Gives where all lie in the end.
    std::vector<PhysicsPose> Throw() {
        Step(kStepsOfAThrow);
        return Poses();
    }
};

class PhysicsWorldTest : public testing::Test, protected Alley {};

bool Involves(const PhysicsContact& contact, const PhysicsBody& body) {
    return contact.first == &body || contact.second == &body;
}

TEST_F(PhysicsWorldTest, GivesTheSameBitsForTheSameThrow) {
    const std::vector<PhysicsPose> expected = Throw();
    // w is the cosine of half the turn, so below 0.9 means more than about 52 degrees. Without
    // this, a throw that hits nothing would pass the comparison as well.
    EXPECT_LT(skittles[0]->Rotation().w, 0.9f) << "the first skittle should have fallen";
    Reset();
    EXPECT_EQ(Throw(), expected);
}

TEST_F(PhysicsWorldTest, MovingBodiesAwayAndBackLeavesNoTrace) {
    for (int step = 0; step < kStepsOfAThrow; step++) {
        MoveAllAwayAndBack();
        Step();
    }
    // The expected poses come from a fresh alley that runs as many steps but whose bodies nobody
    // moves in between.
    EXPECT_EQ(Poses(), Alley().Throw());
}

TEST(PhysicsWorld, EachWorldMayRunOnAThreadOfItsOwn) {
    // Has its full size before any thread starts, since each thread keeps a reference to its
    // element. The results are read after all threads have been joined.
    std::vector<std::vector<PhysicsPose>> results(4);
    std::vector<std::thread> threads;
    for (auto& result : results) threads.emplace_back([&result] { result = Alley().Throw(); });
    for (std::thread& thread : threads) thread.join();
    const std::vector<PhysicsPose> expected = Alley().Throw();
    for (const auto& result : results) EXPECT_EQ(result, expected);
}

// How far to the side a skittle flies that a ball hits a little beside its middle, in degrees.
float DegreesAside(float speed, float distance) {
    PhysicsWorld world;
    PhysicsBody ball(world, {PhysicsShape::Sphere(0.1f)}, 3);
    PhysicsBody skittle(world, {PhysicsShape::Sphere(0.06f)}, 0.7f);
    // The middles pass 0.08 apart and the radii add up to 0.16, so at the hit the line between
    // them points asin(0.08 / 0.16) = 30 degrees aside, towards negative x.
    ball.MoveTo({0.08f, 2, -distance}, {});
    ball.SetVelocity({0, 0, speed});
    // No floor carries the ball, so it drops on its way. At speed 5 over a distance of 1 it flies
    // for 0.2 s and falls 0.196; the skittle waits at y = 1.804 to be struck level.
    const float fallen = 0.5f * 9.81f * (distance / speed) * (distance / speed); // when it gets there
    skittle.MoveTo({0, 2 - fallen, 0}, {});
    skittle.Sleep();
    // The slowest ball with the longest way needs about 0.22 s, 11 of these 20 steps. The loop
    // ends early once the skittle flies.
    for (int step = 0; step < 20 && skittle.Velocity().z < 0.5f; step++) world.Step(kStepSeconds);
    return ToDegrees(std::atan2(-skittle.Velocity().x, skittle.Velocity().z));
}

// Where the ball happens to be at each step must not decide how the skittle flies.
TEST(PhysicsWorld, NoSpeedAndNoStartIsLuckier) {
    float least = 180, most = 0;
    // At speed 5 the ball covers 0.1 a step, so the distances from 1 to 1.1 shift the moment of
    // the hit through one whole step.
    for (float speed = 5; speed < 8; speed += 0.25f)
        for (float distance = 1; distance < 1.1f; distance += 0.01f) {
            const float angle = DegreesAside(speed, distance);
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
        // The middles are 0.141 apart and the radii add up to 0.15, so ball and rod touch from the
        // start and the one step that follows contains the hit, near the rod's top.
        ball.MoveTo({0.02f, 0.35f, -0.14f}, {});
        ball.SetVelocity({0, 0, 5});
        world.Restart();
        world.Step(kStepSeconds);
        return rod.Pose();
    };
    EXPECT_EQ(poseOnceHit({}), poseOnceHit(Quat::Euler({0, 0, 90})));
}

TEST_F(PhysicsWorldTest, ReportsContactsBeforeTheStepReturnsAndLetsThemDestroyBodies) {
    int hits = 0;
    world.onContact = [&](const PhysicsContact& contact) {
        if (!Involves(contact, ball) || Involves(contact, floor)) return;
        EXPECT_NEAR(contact.point.z, -0.05f, 0.05f);
        hits++;
        // Destroys the struck skittle and the others while the step that reports them is still
        // running. With none left, no second hit can be counted.
        skittles.clear();
    };
    while (hits == 0 && ball.Position().z < 1) Step();
    EXPECT_EQ(hits, 1);
    // Nine steps bring even an unhindered ball just to z = -0.1, and it meets the skittle at about
    // -0.15, within the ninth.
    EXPECT_LT(ball.Position().z, 0) << "reported a step or more too late";
    Step();
}

// The ball against one skittle, while code moves or holds one of them.
TEST(PhysicsWorld, SwitchesBodiesWhileItRuns) {
    // What a case leaves out is false. A ball driven by MoveTo is put from place to place: its
    // contact is reported, but the skittle is expected to stay exactly where it was, unlike what
    // SweepTo does to the ball further below.
    const struct {
        const char* name;
        bool isBallDriven, isSkittleHeld, isTrigger; // what they are
        bool isReported, movesSkittle, ballPasses;   // what comes of it
    } cases[] = {
        {.name = "both free", .isReported = true, .movesSkittle = true},
        {.name = "ball driven", .isBallDriven = true, .isReported = true, .ballPasses = true},
        {.name = "both driven", .isBallDriven = true, .isSkittleHeld = true, .ballPasses = true},
        {.name = "skittle held", .isSkittleHeld = true, .isReported = true},
        {.name = "trigger", .isSkittleHeld = true, .isTrigger = true, .isReported = true, .ballPasses = true},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        Alley alley;
        PhysicsBody& skittle = *alley.skittles[0];
        alley.skittles[1]->SetActive(false);
        alley.skittles[2]->SetActive(false);
        alley.ball.SetKinematic(each.isBallDriven);
        skittle.SetKinematic(each.isSkittleHeld);
        skittle.SetTrigger(each.isTrigger);
        bool isReported = false;
        alley.world.onContact = [&](const PhysicsContact& contact) {
            if (Involves(contact, alley.floor)) return;
            isReported = true;
            EXPECT_EQ(contact.trigger, each.isTrigger);
        };
        const PhysicsPose before = skittle.Pose();
        for (int step = 1; step <= 20; step++) {
            if (each.isBallDriven) alley.ball.MoveTo({0, 0.1f, -1 + 0.1f * float(step)}, {});
            alley.Step();
        }
        EXPECT_EQ(isReported, each.isReported);
        EXPECT_EQ(skittle.Pose() != before, each.movesSkittle);
        // Either sign will do: a driven ball ends at z = -1 + 0.1 * 20 = 1, and a free one that
        // nothing slows keeps its speed of 5.
        const bool hasFullSpeed = alley.ball.Velocity().z > 4.9f, isBehind = alley.ball.Position().z > 0.9f;
        EXPECT_EQ(hasFullSpeed || isBehind, each.ballPasses);
    }
}

TEST_F(PhysicsWorldTest, LetsBodiesPassThatIgnoreEachOther) {
    for (auto& skittle : skittles) skittle->SetTag("Pin");
    world.IgnoreContacts("Ball", "Pin");
    world.onContact = [&](const PhysicsContact& contact) {
        EXPECT_EQ(contact.first, &floor) << "nothing else touches anything";
    };
    Throw();
    EXPECT_NEAR(ball.Velocity().z, 5, 1e-3f);
    EXPECT_TRUE(skittles[0]->IsAsleep());
}

TEST_F(PhysicsWorldTest, KeepsVelocityAndSleepOfWhatIsMovedByHand) {
    Step();
    // The turn by 40 degrees must not turn the velocity, which stays along the world's z.
    ball.MoveTo({1, 0.1f, -1}, Quat::Euler({0, 40, 0}));
    skittles[0]->MoveTo({1.5f, 0, 2}, {});
    EXPECT_NEAR(ball.Velocity().z, 5, 1e-4);
    EXPECT_TRUE(skittles[0]->IsAsleep());
    EXPECT_NEAR(skittles[0]->Position().x, 1.5f, 1e-5);
}

TEST_F(PhysicsWorldTest, RaysMeetABodyWhereItWasMoved) {
    Step();
    skittles[0]->MoveTo({1.5f, 0, 2}, {});
    const PhysicsWorld::Hit hit = world.Raycast({1.5f, 0.15f, -3}, {1.5f, 0.15f, 3});
    EXPECT_EQ(hit.body, skittles[0].get());
    // The ray comes from negative z and the skittle's radius is 0.05, so it enters at 2 - 0.05. No
    // step runs between move and ray.
    EXPECT_NEAR(hit.point.z, 1.95f, 1e-2) << "its front";
}

TEST_F(PhysicsWorldTest, SweepingSurroundingsPushTheBall) {
    ball.SetVelocity({});
    PhysicsBody bar(world, {PhysicsShape::Box({0.1f, 0.4f, 1})});
    bar.SetBounce(0);
    bar.MoveTo({-0.5f, 0.2f, -1}, {});
    for (int step = 1; step <= 25; step++) {
        // 0.04 in each step of 0.02 s makes a speed of 2, which the ball should take on. The goal
        // is set before the step that carries the bar there.
        bar.SweepTo({-0.5f + 0.04f * float(step), 0.2f, -1}, {});
        Step();
    }
    EXPECT_NEAR(bar.Position().x, 0.5f, 1e-5);
    EXPECT_NEAR(ball.Velocity().x, 2, 0.1f) << "as fast as the bar";
    EXPECT_GT(ball.Position().x, 0.6f);
}

TEST_F(PhysicsWorldTest, WhatLeansRocksBackOrFallsAndThenSleeps) {
    world.SetFriction("", "Floor", 0.3f, 0.003f);
    ball.SetActive(false);
    PhysicsBody& skittle = *skittles[0];
    const auto fallsFrom = [&](float degrees) {
        Reset();
        // Lifts the foot so that its lower edge just meets the floor: at 21 degrees by 0.05 *
        // sin(21) = 0.018. Reset has left the skittle asleep, so it must be woken to tip.
        skittle.MoveTo({0, 0.05f * std::sin(ToRadians(degrees)), 2}, Quat::Euler({degrees, 0, 0}));
        skittle.Wake();
        Step(250);
        EXPECT_TRUE(skittle.IsAsleep());
        const bool isUpright = (skittle.Rotation() * Vec3::Up()).y >= 0.9f;
        return !isUpright;
    };
    EXPECT_TRUE(fallsFrom(21));
    // A skittle falls once its centre of mass is beyond the edge of its foot. With the centre at
    // 0.15 that takes atan(0.05 / 0.15) = 18 degrees, at 0.08 it takes 32, so 21 lies between.
    skittle.SetCenterOfMass(Vec3{0, 0.08f, 0});
    EXPECT_FALSE(fallsFrom(21)) << "with a heavier foot";
}

}
