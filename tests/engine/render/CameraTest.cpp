/*
 * Checks a camera's conversion between world and screen with places worked out by hand, then there
 * and back with a turned camera. A second test draws two walls on different layers and looks at
 * the red in the picture to see which one was drawn.
 */
#include "engine/render/Camera.h"

#include "engine/render/Library.h"
#include "engine/render/Material.h"
#include "engine/render/MeshView.h"
#include "tests/engine/render/WorldTest.h"

using namespace engine;

TEST_F(WorldTest, CamerasConvertBetweenWorldAndScreen) {
    Screen::SetSize(1000, 2000);
    Object& eye = At({1, 2, 3});
    auto& camera = eye.Add<Camera>();
    camera.lens = 90;
    // With a lens of 90, half the screen's height, 1000 pixels, spans 2 units at distance 2. One
    // unit is thus 500 pixels, y counts upwards, and the third value is the distance.
    ExpectNear(camera.WorldToScreen({1, 2, 5}), {500, 1000, 2});
    ExpectNear(camera.WorldToScreen({2, 2, 5}), {1000, 1000, 2});
    ExpectNear(camera.WorldToScreen({1, 4, 5}), {500, 2000, 2});
    eye.SetRotation(Quat::Euler({30, 140, 10}));
    ExpectNear(camera.ScreenToWorld(camera.WorldToScreen({4, -1, 2})), {4, -1, 2});
}

TEST_F(DrawnWorldTest, CamerasSeeTheirLayersOnly) {
    const auto paint = std::make_shared<Material>();
    paint->unlit = true;
    for (const auto& [layer, x] : {std::pair{0, -0.5f}, {1, 0.5f}}) {
        auto& wall = Put<MeshView>({x, 0, 1});
        wall.Owner().layer = layer;
        wall.SetMaterial(paint);
        wall.SetMesh(SharedMesh("wall"));
    }
    auto& camera = Put<Camera>();
    camera.lens = 90;
    camera.hall = false; // which would be drawn behind the walls
    // One bit for each layer: only bit 1 is set, so the left wall, on layer 0, stays dark.
    camera.layers = 1 << 1;
    Frames(1);
    EXPECT_LT(RedAt(2), 10);
    EXPECT_GT(RedAt(5), 150);
}
