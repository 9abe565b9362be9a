#include "engine/render/Camera.h"
#include "engine/platform/Screen.h"
#include "engine/render/Batch.h"
#include "engine/render/CameraRig.h"
#include "engine/render/Library.h"
#include "engine/render/MeshView.h"
#include "engine/render/Particles.h"
#include "engine/render/Trail.h"
#include "engine/render/Window.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

void ExpectNear(Vec3 a, Vec3 b, float tolerance = 1e-3f) {
    EXPECT_LT((a - b).Length(), tolerance)
        << a.x << ' ' << a.y << ' ' << a.z << " for " << b.x << ' ' << b.y << ' ' << b.z;
}

class CameraTest : public testing::Test {
protected:
    ~CameraTest() override {
        World::Quit();
        Screen::Close();
    }
    void Frames(int count) {
        while (count-- > 0) World::RunFrame(0.1f);
    }
    Object& At(Vec3 position, const char* name = "thing") {
        Object& object = Object::Create(name);
        object.SetPosition(position);
        return object;
    }
    VirtualCamera& View(Vec3 position, int priority = 10) {
        auto& view = At(position, "view").Add<VirtualCamera>();
        view.priority = priority;
        return view;
    }
};

class RigTest : public CameraTest {
protected:
    Object& eye = At({});
    Camera& camera = eye.Add<Camera>();
    CameraRig& rig = eye.Add<CameraRig>();
    VirtualCamera& left = View({0, 0, 0});
    VirtualCamera& right = View({8, 0, 0});
    void SetUp() override {
        left.Activate();
        Frames(1);
    }
};

}

TEST_F(CameraTest, ConvertsBetweenWorldAndScreen) {
    Screen::SetSize(1000, 2000);
    Object& eye = At({1, 2, 3});
    auto& camera = eye.Add<Camera>();
    camera.lens = 90;
    ExpectNear(camera.WorldToScreen({1, 2, 5}), {500, 1000, 2});
    ExpectNear(camera.WorldToScreen({2, 2, 5}), {1000, 1000, 2});
    ExpectNear(camera.WorldToScreen({1, 4, 5}), {500, 2000, 2});
    eye.SetRotation(Quat::Euler({30, 140, 10}));
    ExpectNear(camera.ScreenToWorld(camera.WorldToScreen({4, -1, 2})), {4, -1, 2});
}

TEST_F(RigTest, BlendsToTheBestView) {
    right.Activate();
    Frames(1);
    EXPECT_TRUE(rig.IsBlending());
    ExpectNear(eye.Position(), {0, 0, 0});
    Frames(5);
    ExpectNear(eye.Position(), {4, 0, 0}, 0.01f);
    rig.FinishBlend();
    Frames(1);
    ExpectNear(eye.Position(), {8, 0, 0});

    VirtualCamera& important = View({0, 5, 0}, 11);
    important.blendSeconds = 0;
    left.Activate(); // lower priority: not shown
    Frames(1);
    ExpectNear(eye.Position(), {0, 5, 0});
    important.Owner().SetActive(false);
    Frames(1);
    rig.FinishBlend();
    Frames(1);
    ExpectNear(eye.Position(), {0, 0, 0});
}

TEST_F(RigTest, ABlendBeginsWithTheMovementThatTheCameraHad) {
    const auto move = [&](float y) {
        left.Owner().SetPosition({0, y, 0});
        World::RunFrame(0.01f);
        camera.lens += 1; // as a framing does, each time
        rig.AdoptPose();
    };
    for (int i = 0; i <= 10; i++) move(float(i) / 10);
    right.Activate();
    float y = eye.Position().y, speed = 0.1f;
    for (int i = 0; i <= 100; i++) {
        move(90); // what the view that it leaves does now is of no interest
        EXPECT_NEAR(eye.Position().y - y, speed, 0.01f) << i;
        speed = eye.Position().y - std::exchange(y, eye.Position().y);
    }
    ExpectNear(eye.Position(), {8, 0, 0});
}

TEST_F(RigTest, ACameraMovedByHandBlendsFromThere) {
    eye.SetPosition({8, 0, 0});
    right.Activate();
    Frames(3);
    ExpectNear(eye.Position(), {8, 0, 0});
}

TEST_F(RigTest, ShakesPassWithoutATrace) {
    auto& impulse = At({}).Add<CameraImpulse>();
    impulse.Fire();
    Frames(1);
    EXPECT_GT(eye.Position().Length(), 0.001f);
    Frames(6);
    EXPECT_EQ(eye.Position(), Vec3());
}

TEST_F(CameraTest, ViewsFollowAndLook) {
    Object& ball = At({0, 0, 5});
    VirtualCamera& view = View({});
    view.follow = ball;
    view.followOffset = {0, 1, -2};
    view.lookAt = ball;
    view.lookOffset = {0, 1, 0};
    ExpectNear(view.UpdatePose().position, {0, 1, 3});
    ExpectNear(view.UpdatePose().rotation * Vec3::Forward(), {0, 0, 1});
    Destroy(ball);
    ExpectNear(view.UpdatePose().position, {0, 1, 3});
}

TEST_F(CameraTest, WeightsNeedNotSumToOne) {
    Object& parent = At({});
    auto& mix = parent.Add<MixingCamera>();
    Object& group = At({});
    auto& targets = group.Add<TargetGroup>();
    for (float x : {0.f, 10.f}) {
        Object& child = At({x, 0, 0});
        child.Add<VirtualCamera>();
        child.SetParent(&parent);
        targets.targets.push_back({child, x == 0 ? 4.f : 1.f});
    }
    EXPECT_EQ(CameraView::Best(), &mix);
    for (auto [a, b, x] : {std::tuple{0.f, 1.f, 10.f}, {1.3f, 0.f, 0.f}, {0.65f, 0.65f, 5.f}}) {
        mix.weights = {a, b};
        ExpectNear(mix.UpdatePose().position, {x, 0, 0});
    }
    Frames(1);
    ExpectNear(group.Position(), {2, 0, 0});
}

TEST_F(CameraTest, MaterialsAreSharedUntilOneIsOwned) {
    auto material = std::make_shared<Material>();
    auto &a = At({}).Add<MeshView>(), &b = At({}).Add<MeshView>();
    a.SetMaterial(material);
    b.SetMaterial(material);
    a.SharedMaterial()->SetFloat("_Smoothness", 0.1f);
    a.OwnMaterial().SetColor("_Tint", {1, 0, 0, 1});
    EXPECT_EQ(b.SharedMaterial()->GetFloat("_Smoothness"), 0.1f);
    EXPECT_EQ(b.SharedMaterial()->tint, Color());
    EXPECT_EQ(&a.OwnMaterial(), a.SharedMaterial().get());
    material->unlit = true;
    EXPECT_FALSE(material->HasFloat("_Smoothness"));
    EXPECT_ANY_THROW(material->SetFloat("_Smoothness", 1));
}

TEST_F(CameraTest, DrawsChosenLayersIntoATexture) {
    std::string error;
    auto window = Window::Open({.hidden = true}, error);
    ASSERT_TRUE(window) << error;
    Screen::SetSize(8, 8);
    auto paint = std::make_shared<Material>();
    paint->unlit = true;
    for (int layer : {0, 1}) {
        Object& wall = At({layer ? 0.5f : -0.5f, 0, 1});
        wall.layer = layer;
        auto& view = wall.Add<MeshView>();
        view.SetMaterial(paint);
        view.SetMesh(SharedMesh("wall"));
    }
    auto& camera = At({}).Add<Camera>();
    camera.lens = 90;
    camera.hall = false;
    camera.layers = 2;
    Frames(1);
    auto alpha = [](int x) { return Screen::Picture()->Read().pixels[(4 * 8 + x) * 4]; };
    EXPECT_LT(alpha(2), 10);
    EXPECT_GT(alpha(5), 150);
    World::Quit();
    Screen::Close();
}

TEST_F(CameraTest, EffectsStartAnewWhenSwitchedOn) {
    Object& object = At({});
    auto& sparks = object.Add<Particles>();
    sparks.loops = false;
    sparks.rate = 0;
    sparks.burst = 20;
    auto& trail = object.Add<Trail>();
    trail.seconds = 10;
    auto quads = [&] {
        std::vector<MeshItem> meshes;
        Batch batch;
        sparks.Show({}, meshes, batch);
        trail.Show({}, meshes, batch);
        return batch.QuadCount();
    };
    object.SetActive(false);
    object.SetActive(true);
    for (float x : {1.f, 2.f, 3.f}) {
        object.SetPosition({x, 0, 0});
        Frames(1);
    }
    EXPECT_EQ(quads(), 20u + 3);
    Frames(20);
    EXPECT_EQ(quads(), 3u);
    object.SetActive(false);
    object.SetActive(true);
    Frames(1);
    EXPECT_GE(quads(), 20u);
}

TEST_F(CameraTest, BurstsBeginWhereTheirMakerPutThem) {
    std::string error;
    auto window = Window::Open({.hidden = true}, error);
    ASSERT_TRUE(window) << error;
    Screen::SetSize(8, 8);
    At({}).Add<Camera>().hall = false;
    Object& object = At({0, 0, -5}); // behind the camera
    auto& sparks = object.Add<Particles>();
    sparks.rate = 0;
    sparks.burst = 1;
    sparks.speed = {};
    sparks.size = {9, 9};
    object.SetActive(false);
    object.SetActive(true);
    object.SetPosition({0, 0, 2});
    Frames(1);
    EXPECT_GT(Screen::Picture()->Read().pixels[(4 * 8 + 4) * 4], 100);
    World::Quit();
    Screen::Close();
}
