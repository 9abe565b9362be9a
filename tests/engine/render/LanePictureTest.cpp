#include "LaneScene.h"
#include "PictureFile.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/HallLight.h"
#include "engine/render/Library.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/MeshView.h"
#include "engine/render/Particles.h"
#include "engine/render/Trail.h"
#include "engine/render/Window.h"
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

using namespace engine;

// A throw as the player sees it: hall, lane, pins, rolling ball with trail and sparks, aim line.
TEST(LanePicture, ShowsEffectsOnTheFloor) {
    std::string error;
    auto window = Window::Open({.hidden = true}, error);
    ASSERT_TRUE(window) << error;
    int scale = KeepsPictures() ? 1 : 6;
    Screen::SetSize(1080 / scale, 1920 / scale);
    Camera::SetQuality(KeepsPictures() ? RenderQuality{} : RenderQuality::Plain());
    {
        LaneScene scene(KeepsPictures() ? 1 : 8);
        Object::Create("light").Add<HallLight>().environment = scene.environment;
        Object* ball = nullptr;
        for (std::size_t i = 0; i < scene.items.size(); i++) {
            const MeshItem& item = scene.items[i];
            Object& object = Object::Create("part");
            const float* m = item.place.m;
            object.SetLocalPosition({m[12], m[13], m[14]});
            object.SetLocalScale({m[0], m[5], m[10]});
            auto& view = object.Add<MeshView>();
            view.SetMesh(scene.meshes[i]);
            view.SetMaterial(scene.materials[i]);
            view.castsShadow = item.castsShadow;
            view.reflection = item.reflection;
            if (i == scene.ball) ball = &object;
        }
        Object& eye = Object::Create("eye");
        eye.SetPosition(scene.view.position);
        eye.SetRotation(scene.view.rotation);
        eye.Add<Camera>().lens = scene.view.lens;

        Object& foot = Object::Create("foot");
        auto& trail = foot.Add<Trail>();
        trail.look = {{0.2f, 0.6f, 1, 0.9f}, {0.4f, 0.2f, 1, 0}, 0.18f, 0.05f, true};
        trail.OwnMaterial().texture = SharedTexture("streak");
        trail.OwnMaterial().glow = 0.8f;
        auto& sparks = foot.Add<Particles>();
        sparks.rate = 90;
        sparks.speed = {0.3f, 1.4f};
        sparks.spread = 70;
        sparks.gravity = 2;
        sparks.stretch = 0.03f;
        sparks.startColor = {1, 0.75f, 0.3f, 1};
        sparks.endColor = {1, 0.3f, 0.1f, 0};
        sparks.OwnMaterial().glow = 1;

        auto& line = Object::Create("aim").Add<LineRenderer>();
        for (int i = 0; i < 20; i++) {
            float z = 2.2f + float(i) * 0.18f;
            line.points.push_back({0.012f * (z - 2) * (z - 2), 0.002f, z});
        }
        line.look = {
            .startColor = {0.3f, 1, 0.5f, 1}, .endColor = {0.3f, 1, 0.5f, 1}, .lying = true, .fadeOut = 1};

        float start = ball->Position().z;
        for (int frame = 0; frame < 40; frame++) {
            ball->SetPosition(ball->Position() + Vec3{0.004f, 0, 0.035f});
            ball->SetRotation(Quat::AngleAxis(18, Vec3::Right()) * ball->Rotation());
            foot.SetPosition(ball->Position() - Vec3{0, LaneScene::kBall.y, 0});
            World::RunFrame(1 / 60.f, frame == 39);
        }
        ImageData with = Screen::Picture()->Read();
        KeepPicture("throw.png", with);

        foot.SetActive(false);
        line.Owner().SetActive(false);
        World::RunFrame(0);
        ImageData without = Screen::Picture()->Read();
        const auto change = [&](Vec3 place) {
            Vec3 at = eye.Need<Camera>().WorldToScreen(place);
            int change = 0, pixel = (with.height - int(at.y)) * with.width + int(at.x);
            for (int i = pixel * 4; i < pixel * 4 + 3; i++)
                change += std::abs(with.pixels[i] - without.pixels[i]);
            return change;
        };
        EXPECT_GT(change({0.1f, 0, start + 0.875f}), 40);
        EXPECT_GT(change(line.points[4]), 40);
        EXPECT_LT(change(Lerp(line.points[18], line.points[19], 0.5f)), change(line.points[10]) / 2)
            << "the line fades out";
        World::Quit();
    }
    Screen::Close();
}
