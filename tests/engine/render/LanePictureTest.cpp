/*
 * Rebuilds the objects of a LaneScene in the world, rolls the ball down the lane and draws the
 * last frame. The trail and sparks hang on `foot`, which Roll moves along the floor below the
 * ball, while the aiming line stands still. The test draws the same moment with and without these
 * effects and compares the colors at chosen places on the floor. Size and quality depend on
 * whether pictures are kept.
 */
#include "engine/render/Camera.h"
#include "engine/render/HallLight.h"
#include "engine/render/Library.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/MeshView.h"
#include "engine/render/Particles.h"
#include "engine/render/Trail.h"
#include "tests/engine/render/LaneScene.h"
#include "tests/engine/render/PictureFile.h"
#include "tests/engine/render/WorldTest.h"

using namespace engine;

namespace {

// A throw as the player sees it: the hall, the lane with its pins, a ball that rolls with trail and sparks,
// and the line along which it was aimed.
class LanePictureTest : public DrawnWorldTest {
protected:
    LanePictureTest() {
        // Kept pictures are drawn in full, 1080 by 1920. Otherwise 180 by 320 with plain quality
        // is enough.
        const int smaller = KeepsPictures() ? 1 : 6;
        Screen::SetSize(1080 / smaller, 1920 / smaller);
        Camera::SetQuality(KeepsPictures() ? RenderQuality{} : RenderQuality::Plain());
        BuildLane();
        AddTrail();
        AddSparks();
        AddAimLine();
    }
    // The quality is set for all cameras, so it is put back for the tests that follow.
    ~LanePictureTest() override { Camera::SetQuality(usualQuality); }

    void BuildLane() {
        Object::Create("light").Add<HallLight>().environment = scene.environment;
        // Item, mesh and material with the same index belong together, since LaneScene::Add
        // appends one of each.
        for (std::size_t i = 0; i < scene.items.size(); i++) {
            Object& part = i == scene.ball ? ball : Object::Create("part");
            const MeshItem& item = scene.items[i];
            // The matrix goes by columns: 12 to 14 hold the position and 0, 5 and 10 the scale.
            // Reading it this way works only while no item of the scene is turned.
            const float* place = item.place.m;
            part.SetLocalPosition({place[12], place[13], place[14]});
            part.SetLocalScale({place[0], place[5], place[10]});
            auto& view = part.Add<MeshView>();
            view.SetMesh(scene.meshes[i]);
            view.SetMaterial(scene.materials[i]);
            view.castsShadow = item.castsShadow;
            view.reflection = item.reflection;
        }
        eye.SetPosition(scene.view.position);
        eye.SetRotation(scene.view.rotation);
        eye.Add<Camera>().lens = scene.view.lens;
    }
    void AddTrail() {
        // On `foot` rather than on the ball, so that the trail lies on the floor and doesn't turn
        // with the ball.
        auto& trail = foot.Add<Trail>();
        trail.look = {{0.2f, 0.6f, 1, 0.9f}, {0.4f, 0.2f, 1, 0}, 0.18f, 0.05f, true};
        trail.OwnMaterial().texture = SharedTexture("streak");
        trail.OwnMaterial().glow = 0.8f;
    }
    void AddSparks() {
        auto& sparks = foot.Add<Particles>();
        sparks.rate = 90;
        sparks.speed = {0.3f, 1.4f};
        sparks.spread = 70;
        sparks.gravity = 2;
        sparks.stretch = 0.03f;
        sparks.startColor = {1, 0.75f, 0.3f, 1};
        sparks.endColor = {1, 0.3f, 0.1f, 0};
        sparks.OwnMaterial().glow = 1;
    }
    void AddAimLine() {
        for (int i = 0; i < 20; i++) {
            // Runs from z = 2.2 to 5.62 and bends to the side by up to about 0.16. The height of
            // 0.002 keeps it just over the lane, whose top is at 0.
            const float z = 2.2f + float(i) * 0.18f;
            line.points.push_back({0.012f * (z - 2) * (z - 2), 0.002f, z});
        }
        const Color green{0.3f, 1, 0.5f, 1};
        line.look = {.startColor = green, .endColor = green, .lying = true, .fadeOut = 1};
    }

    // Draws only the last frame.
    void Roll() {
        constexpr int kFrames = 40;
        for (int frame = 1; frame <= kFrames; frame++) {
            ball.SetPosition(ball.Position() + Vec3{0.004f, 0, 0.035f});
            // The turn is on the left of the product, so it is about the world's axis. On the
            // right it would be about the ball's own axis.
            ball.SetRotation(Quat::AngleAxis(18, Vec3::Right()) * ball.Rotation());
            // The ball's center lies kBall.y above the floor, which is also its radius.
            foot.SetPosition(ball.Position() - Vec3{0, LaneScene::kBall.y, 0});
            World::RunFrame(1 / 60.f, frame == kFrames);
        }
    }
    // The sum of the differences of red, green and blue at a place of the hall.
    int Difference(const ImageData& one, const ImageData& other, Vec3 place) const {
        const Vec3 pixel = eye.Need<Camera>().WorldToScreen(place);
        // Screen places count y from below but the rows of the image from above, so y is turned
        // over. Each pixel has 4 values, and the sum leaves out alpha. The place has to lie inside
        // the picture.
        const int first = ((one.height - int(pixel.y)) * one.width + int(pixel.x)) * 4;
        int sum = 0;
        for (int i = first; i < first + 3; i++)
            sum += std::abs(one.pixels.at(std::size_t(i)) - other.pixels.at(std::size_t(i)));
        return sum;
    }

    // Read here, before the body of the constructor sets another quality.
    const RenderQuality usualQuality = Camera::Quality();
    const LaneScene scene{KeepsPictures() ? 1 : 8};
    Object &ball = Object::Create("ball"), &eye = Object::Create("eye");
    Object& foot = Object::Create("foot"); // where the ball touches the lane
    LineRenderer& line = Object::Create("aim").Add<LineRenderer>();
};

TEST_F(LanePictureTest, ShowsEffectsOnTheFloor) {
    const float start = ball.Position().z;
    Roll();
    const ImageData with = Screen::Picture()->Read();
    KeepPicture("throw.png", with);
    foot.SetActive(false);
    line.Owner().SetActive(false);
    // No time passes, so nothing moves and the two pictures differ only by the hidden effects.
    World::RunFrame(0);
    const ImageData without = Screen::Picture()->Read();

    const auto effectAt = [&](Vec3 place) { return Difference(with, without, place); };
    // The ball was here after 25 of the 40 frames: 25 * 0.035 = 0.875 along the lane and 25 *
    // 0.004 = 0.1 to the side.
    EXPECT_GT(effectAt({0.1f, 0, start + 0.875f}), 40) << "the trail";
    EXPECT_GT(effectAt(line.points[4]), 40) << "the line";
    const Vec3 endOfLine = Lerp(line.points[18], line.points[19], 0.5f);
    EXPECT_LT(effectAt(endOfLine), effectAt(line.points[10]) / 2) << "it fades out";
}

}
