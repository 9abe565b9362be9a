/*
 * Moves virtual cameras about, runs frames and checks where the real camera ends up. The fixture
 * has one camera with a rig and two views of equal priority, 8 apart along x, and begins each test
 * with the left one shown. A change of view takes effect only when a frame runs, so the tests run
 * one after each Activate or FinishBlend before they look. The last tests check poses of
 * followers, mixes and groups without a rig.
 */
#include "engine/render/CameraRig.h"

#include "engine/render/Camera.h"
#include "tests/engine/render/WorldTest.h"

using namespace engine;

namespace {

// A camera that shows the last activated view of the most important ones.
class CameraRigTest : public WorldTest {
protected:
    CameraRigTest() {
        // Both views have priority 10, so the one activated last is shown. The frame lets the rig
        // take it up before a test begins.
        left.Activate();
        Frames(1);
    }
    VirtualCamera& View(Vec3 position, int priority = 10) {
        auto& view = Put<VirtualCamera>(position);
        view.priority = priority;
        return view;
    }

    // The order matters: the camera and the rig are added to `eye`, so it has to be declared
    // before them.
    Object& eye = At({});
    Camera& camera = eye.Add<Camera>();
    CameraRig& rig = eye.Add<CameraRig>();
    VirtualCamera& left = View({0, 0, 0});
    VirtualCamera& right = View({8, 0, 0});
};

TEST_F(CameraRigTest, GlidesToTheNextView) {
    right.Activate();
    // The first frame starts the blend and still shows the old place. Five more reach the middle,
    // x = 4 of 8.
    Frames(1);
    EXPECT_TRUE(rig.IsBlending());
    ExpectNear(eye.Position(), {0, 0, 0});
    Frames(5);
    ExpectNear(eye.Position(), {4, 0, 0}, 0.01f);
    rig.FinishBlend();
    Frames(1);
    ExpectNear(eye.Position(), {8, 0, 0});
}

TEST_F(CameraRigTest, ShowsTheMostImportantView) {
    VirtualCamera& important = View({0, 5, 0}, 11);
    important.blendSeconds = 0;
    // Activating `left` later doesn't help it: priority 11 goes before 10, and the order of
    // activation decides only among equals.
    left.Activate();
    Frames(1);
    ExpectNear(eye.Position(), {0, 5, 0});
    important.Owner().SetActive(false);
    // This frame starts the blend back to `left`, so that FinishBlend has something to end.
    Frames(1);
    rig.FinishBlend();
    Frames(1);
    ExpectNear(eye.Position(), {0, 0, 0});
}

TEST_F(CameraRigTest, ABlendBeginsWithTheMovementThatTheCameraHad) {
    const auto moveLeftViewTo = [&](float y) {
        left.Owner().SetPosition({0, y, 0});
        World::RunFrame(0.01f);
        camera.lens += 1; // as a framing does, each time
        rig.AdoptPose();
    };
    // Steps of 0.1 up to y = 1, so that the camera is moving when the blend begins.
    for (int i = 0; i <= 10; i++) moveLeftViewTo(float(i) / 10);
    right.Activate();
    float lastY = eye.Position().y, lastStep = 0.1f;
    for (int i = 0; i <= 100; i++) {
        moveLeftViewTo(90); // what the view that it leaves does now is of no interest
        const float y = eye.Position().y, step = y - lastY;
        // From one frame to the next the step may change by 0.01 at most, starting from 0.1. A
        // blend that began at rest would change it by 0.1 at once, and one that followed the left
        // view to 90 would leap.
        EXPECT_NEAR(step, lastStep, 0.01f) << i;
        lastY = y;
        lastStep = step;
    }
    ExpectNear(eye.Position(), {8, 0, 0});
}

TEST_F(CameraRigTest, ACameraMovedByHandBlendsFromThere) {
    // The camera already stands where `right` is, so a blend from here doesn't move. One that
    // began at the left view would still be short of x = 4 after three frames.
    eye.SetPosition({8, 0, 0});
    right.Activate();
    Frames(3);
    ExpectNear(eye.Position(), {8, 0, 0});
}

TEST_F(CameraRigTest, ShakesPassWithoutATrace) {
    Put<CameraImpulse>().Fire();
    Frames(1);
    EXPECT_GT(eye.Position().Length(), 0.001f);
    Frames(6);
    // Compared exactly, not nearly: the shake must not leave even a rounding error in the
    // position.
    EXPECT_EQ(eye.Position(), Vec3());
}

TEST_F(WorldTest, ViewsFollowAndLook) {
    Object& ball = At({0, 0, 5});
    auto& view = Put<VirtualCamera>();
    view.follow = ball;
    view.followOffset = {0, 1, -2};
    view.lookAt = ball;
    view.lookOffset = {0, 1, 0};
    // The ball at z = 5 plus the offset gives {0, 1, 3}. The point looked at is {0, 1, 5}, at the
    // same height, so the view is level.
    ExpectNear(view.UpdatePose().position, {0, 1, 3});
    ExpectNear(view.UpdatePose().rotation * Vec3::Forward(), {0, 0, 1});
    Destroy(ball);
    // Without its target the view stays where it was last.
    ExpectNear(view.UpdatePose().position, {0, 1, 3});
}

TEST_F(WorldTest, AMixOfViewsLiesBetweenThemByWeight) {
    auto& mix = Put<MixingCamera>();
    for (const float x : {0.f, 10.f}) Put<VirtualCamera>({x, 0, 0}).Owner().SetParent(&mix.Owner());
    // The views below the mix don't compete with it, although they are views themselves.
    EXPECT_EQ(CameraView::Best(), &mix);
    for (const auto& [left, right, x] : {std::tuple{0.f, 1.f, 10.f}, {1.3f, 0.f, 0.f}, {0.65f, 0.65f, 5.f}}) {
        // Only the ratio counts: 0.65 and 0.65 give the middle, x = 5.
        mix.weights = {left, right}; // which needn't sum to 1
        ExpectNear(mix.UpdatePose().position, {x, 0, 0});
    }
}

TEST_F(WorldTest, AGroupOfTargetsStandsAmongThemByWeight) {
    auto& group = Put<TargetGroup>();
    group.targets.push_back({At({0, 0, 0}), 4});
    group.targets.push_back({At({10, 0, 0}), 1});
    // The group moves when a frame runs. (0 * 4 + 10 * 1) / 5 = 2.
    Frames(1);
    ExpectNear(group.Owner().Position(), {2, 0, 0});
}

}
