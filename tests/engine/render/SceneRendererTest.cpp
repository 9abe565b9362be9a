#include "LaneScene.h"
#include "PictureFile.h"
#include "engine/render/Cost.h"
#include "engine/render/RenderTarget.h"
#include "engine/render/Window.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

constexpr int kWidth = 216, kHeight = 384;

// The mean difference of all values, 0 to 255.
double Difference(const ImageData& a, const ImageData& b, const Rect& part = {0, 0, kWidth, kHeight}) {
    double sum = 0;
    for (int y = int(part.y); y < int(part.Max().y); y++)
        for (int i = int(part.x) * 4; i < int(part.Max().x) * 4; i++)
            sum += std::abs(a.pixels[y * kWidth * 4 + i] - b.pixels[y * kWidth * 4 + i]);
    return sum / (part.width * part.height * 4);
}

class LaneOnScreen : public testing::Test {
protected:
    void OpenWindow(bool embedded = false) {
        std::string error;
        window = Window::Open({.hidden = true, .embedded = embedded}, error);
        ASSERT_TRUE(window) << error;
    }
    void SetUp() override { OpenWindow(); }
    ImageData Draw(LaneScene& scene, RenderQuality quality = RenderQuality::Plain(), bool hall = true) {
        RenderTarget target(kWidth, kHeight);
        target.Clear({0, 0, 0, 0});
        SceneRenderer(quality).Draw(target, scene.view, scene.environment, scene.items, hall);
        return target.Read();
    }
    static constexpr Rect kBelowPins{80, 184, 56, 20}, kBesideBall{136, 325, 12, 12};
    std::unique_ptr<Window> window;
};

}

TEST_F(LaneOnScreen, LooksTheSameOnEveryMachine) {
    ImageData best, plain, embedded;
    {
        LaneScene scene(8);
        best = Draw(scene, {});
        plain = Draw(scene);
        KeepPicture("lane-small.png", best);
    }
    window.reset();
    OpenWindow(true);
    LaneScene scene(8);
    embedded = Draw(scene, {});
    EXPECT_LT(Difference(best, embedded), 1);
    EXPECT_LT(Difference(best, plain), 12); // without glow and dark corners
}

TEST_F(LaneOnScreen, FloorsShowWhatTheyShould) {
    LaneScene scene(8);
    ImageData own = Draw(scene);
    std::vector<MeshItem> copies;
    for (MeshItem& item : scene.items) {
        if (!item.castsShadow) continue;
        item.reflection = Reflection::Hidden;
        MeshItem copy = item;
        copy.reflection = Reflection::Copy;
        copy.castsShadow = false;
        for (int i : {1, 5, 9, 13}) copy.place.m[i] *= -1; // upside down below the floor
        copies.push_back(copy);
    }
    ImageData none = Draw(scene);
    scene.items.insert(scene.items.end(), copies.begin(), copies.end());
    EXPECT_GT(Difference(own, none, kBelowPins), 3);
    EXPECT_LT(Difference(own, Draw(scene)), 0.1);
}

TEST_F(LaneOnScreen, OnlyCastersThrowShadows) {
    LaneScene scene(8);
    ImageData with = Draw(scene);
    for (MeshItem& item : scene.items) item.castsShadow = false;
    EXPECT_GT(Difference(with, Draw(scene), kBesideBall), 4);
}

TEST_F(LaneOnScreen, ThingsThatLookAlikeAreDrawnTogether) {
    LaneScene scene(8);
    scene.items = {scene.items[scene.ball]};
    const auto draws = [&] {
        renderCost.draws = 0;
        Draw(scene);
        return renderCost.draws;
    };
    const ImageData one = Draw(scene);
    const auto drawsOfOne = draws();
    for (float x : {-0.3f, 0.3f}) {
        scene.items.push_back(scene.items[0]);
        scene.items.back().place.m[12] += x;
    }
    EXPECT_EQ(draws(), drawsOfOne);
    EXPECT_GT(Difference(one, Draw(scene)), 1) << "each at its place";
}

TEST_F(LaneOnScreen, PicturesMayHaveAClearGround) {
    LaneScene scene(8);
    scene.items = {scene.items[scene.ball]};
    for (RenderQuality quality : {RenderQuality{}, RenderQuality::Plain()}) {
        ImageData image = Draw(scene, quality, false);
        auto alpha = [&](int x, int y) { return image.pixels[(y * kWidth + x) * 4 + 3]; };
        EXPECT_EQ(alpha(0, 0), 0);
        EXPECT_EQ(alpha(kWidth / 2, 320), 255);
    }
}

TEST(Window, SaysWhyThereIsNone) {
    std::string error;
    ASSERT_EQ(setenv("SDL_VIDEODRIVER", "dummy", 1), 0);
    EXPECT_FALSE(Window::Open({.hidden = true, .leastWidth = 10, .leastHeight = 10}, error));
    unsetenv("SDL_VIDEODRIVER");
    EXPECT_NE(error.find("driver (dummy)"), std::string::npos) << error;
    EXPECT_FALSE(HasGraphics());
}
