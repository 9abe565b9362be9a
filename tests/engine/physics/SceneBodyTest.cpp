/*
 * Builds a scene from markup and checks that its objects and the physics follow each other: steps
 * move objects, and positions set by the game reach the bodies. SetUp feeds the markup through
 * Layout into the active scene and finds the ball. Scene, physics and layout source are shared by
 * the whole program, so TearDown puts them back. Tests that count steps switch automatic stepping
 * off first, so that time passes through Physics::Step alone.
 */
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Scene.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

// Notes what its body touches. Its object leaves when it enters something.
class Ear : public Component {
public:
    std::vector<std::string> heard;

    void OnCollisionEnter(const Collision& collision) override {
        heard.push_back("hits " + collision.other.tag);
    }
    void OnTriggerEnter(Object& other) override {
        heard.push_back("enters " + other.name);
        // Happens in the middle of a step; the ball must stay put from the next step on.
        Owner().SetActive(false);
    }
};

// The floor's top is at y = 0, and the pit is a trigger from z = 2.5 to 3.5. The ball's real
// radius is 0.4 * 0.5 = 0.2, so it starts 0.3 above the floor.
constexpr const char* kAlley = R"(<scene>
    <object name="floor" tag="Floor" position="0 -0.5 0"><BoxCollider size="4 1 20"/></object>
    <object name="pit" position="0 0.1 3"><BoxCollider size="4 0.2 1" trigger="true"/></object>
    <object name="ball" tag="Ball" position="0 0.5 0" scale="0.5 0.5 0.5">
        <RigidBody mass="3" canSleep="false"/><SphereCollider radius="0.4"/>
    </object>
</scene>)";

class SceneBodyTest : public testing::Test {
protected:
    void SetUp() override {
        // Gives the same markup for whatever name is asked.
        Layout::SetSource([](std::string_view) { return std::optional<std::string>(kAlley); });
        const auto alley = Layout::Get("Scene/alley");
        ASSERT_TRUE(alley);
        alley->BuildScene(Scene::Active());
        EXPECT_THAT(Layout::TakeProblems(), ElementsAre());
        Physics::World().SetFriction("Ball", "Floor", 0);
        ball = &Find("ball");
    }
    void TearDown() override {
        World::Quit();
        Physics::SetAutomatic(true);
        Layout::SetSource({});
    }
    // Looks among the roots alone, and throws rather than give back nothing.
    static Object& Find(std::string_view name) {
        for (const auto& root : Scene::Active().Roots())
            if (root->name == name) return *root;
        throw std::runtime_error("There is no " + std::string(name));
    }
    static void Step(int count) {
        for (int step = 0; step < count; step++) Physics::Step();
    }
    PhysicsBody& Body() const { return ball->Need<RigidBody>().Body(); }

    Object* ball = nullptr;
};

TEST_F(SceneBodyTest, StandsStillWhileNobodySteps) {
    Physics::SetAutomatic(false);
    World::RunFrame(1);
    EXPECT_EQ(ball->Position().y, 0.5f);
}

TEST_F(SceneBodyTest, AScaledBallRestsOnItsScaledRadius) {
    Physics::SetAutomatic(false);
    Step(50);
    EXPECT_NEAR(ball->Position().y, 0.2f, 1e-3);
}

TEST_F(SceneBodyTest, TellsComponentsBeforeAStepReturns) {
    Physics::SetAutomatic(false);
    const Ear& ear = ball->Add<Ear>();
    // The ball lands and then lies on the floor for many steps, yet the contact may be told just
    // once, when it begins.
    Step(50);
    EXPECT_THAT(ear.heard, ElementsAre("hits Floor"));
    Body().SetVelocity({0, 0, 5});
    while (ball->IsActive() && ball->Position().z < 5) Physics::Step();
    EXPECT_THAT(ear.heard, ElementsAre("hits Floor", "enters pit"));
    const float stopped = ball->Position().z;
    Physics::Step();
    EXPECT_EQ(ball->Position().z, stopped) << "switched off by its own callback";
}

TEST_F(SceneBodyTest, MovesSmoothlyWhateverTheFrameRate) {
    ball->SetPosition({0, 0.2f, 0});
    Body().SetVelocity({0, 0, 1});
    World::RunFrame(0.1f);
    float last = ball->Position().z;
    for (int i = 0; i < 30; i++) {
        ball->SetRotation(Quat::Euler({0, float(i), 0})); // turned by hand, it still rolls on
        // A frame of 0.007 s is shorter than a step of 0.02 s, so many frames contain no step. The
        // ball must still advance by 0.007 in each at speed 1.
        World::RunFrame(0.007f);
        EXPECT_NEAR(ball->Position().z - last, 0.007f, 1e-4);
        last = ball->Position().z;
    }
    EXPECT_NEAR(ball->Rotation().ToEuler().y, 29, 0.1f);
}

TEST_F(SceneBodyTest, GoesOnFromWhereTheGameHasPutIt) {
    Physics::SetAutomatic(false);
    Physics::Step();
    Body().SetVelocity({0, 0, 1});
    ball->SetPosition({1, 0.2f, -2});
    Physics::Step();
    // One step of 0.02 s at speed 1 leads from the new place, -2, to -1.98.
    EXPECT_NEAR(ball->Position().z, -1.98f, 1e-4);
    EXPECT_NEAR(ball->Position().x, 1, 1e-4);
}

TEST_F(SceneBodyTest, IsSweptAlongByWhatTheGameMoves) {
    Physics::SetAutomatic(false);
    Physics::Step();
    ball->SetPosition({1, 0.2f, -2});
    Physics::Step();
    Body().SetVelocity({});
    Object& bar = Find("pit"); // a solid bar from now on
    bar.Need<BoxCollider>().SetTrigger(false);
    bar.SetPosition({1, 0.1f, -3});
    for (int step = 0; step < 30; step++) {
        Physics::Step();
        // Moved by plain SetPosition, 0.04 for each step of 0.02 s, the bar must push at speed 2.
        // Its front starts at z = -2.5 and the ball's back is at -2.2, so they meet after about
        // eight moves.
        bar.SetPosition(bar.Position() + Vec3{0, 0, 0.04f});
    }
    EXPECT_NEAR(Body().Velocity().z, 2, 0.1f);
    const Vec3 middle = bar.Position();
    EXPECT_EQ(Physics::Raycast({1, 5, middle.z}, {1, -5, middle.z}), &bar);
}

}
