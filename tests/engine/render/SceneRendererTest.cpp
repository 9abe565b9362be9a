#include "engine/render/SceneRenderer.h"

#include "engine/render/Cost.h"
#include "engine/render/RenderTarget.h"
#include "tests/engine/base/ChangedVariable.h"
#include "tests/engine/render/HiddenWindow.h"
#include "tests/engine/render/LaneScene.h"
#include "tests/engine/render/PictureFile.h"

#include <gmock/gmock.h>

using namespace engine;

namespace {

constexpr int kWidth = 216, kHeight = 384; // pixels of each picture here
constexpr int kCoarse = 8;                 // textures are so many times smaller than in large pictures

// The mean difference of all values, 0 to 255.
double Difference(const ImageData& a, const ImageData& b, const Rect& part = {0, 0, kWidth, kHeight}) {
    double sum = 0;
    for (int y = int(part.y); y < int(part.Max().y); y++)
        for (int i = int(part.x) * 4; i < int(part.Max().x) * 4; i++) {
            const auto at = std::size_t(y * kWidth * 4 + i);
            sum += std::abs(a.pixels.at(at) - b.pixels.at(at));
        }
    return sum / (part.width * part.height * 4);
}

class LaneOnScreen : public testing::Test {
protected:
    ImageData Draw(LaneScene& scene, RenderQuality quality = RenderQuality::Plain(), bool hall = true) {
        RenderTarget target(kWidth, kHeight);
        target.Clear({0, 0, 0, 0});
        SceneRenderer(quality).Draw(target, scene.view, scene.environment, scene.items, hall);
        return target.Read();
    }
    static void KeepOnlyTheBall(LaneScene& scene) { scene.items = {scene.items.at(scene.ball)}; }

    static constexpr Rect kBelowPins{80, 184, 56, 20}, kBesideBall{136, 325, 12, 12};
    std::unique_ptr<Window> window = OpenHiddenWindow();
};

TEST_F(LaneOnScreen, LooksTheSameOnEveryMachine) {
    ImageData best, plain;
    { // the scene has to be gone before its window
        LaneScene scene(kCoarse);
        best = Draw(scene, {});
        plain = Draw(scene);
        KeepPicture("lane-small.png", best);
    }
    EXPECT_LT(Difference(best, plain), 12) << "without glow and dark corners";
    window.reset();
    window = OpenHiddenWindow(true);
    LaneScene scene(kCoarse);
    EXPECT_LT(Difference(best, Draw(scene, {})), 1) << "on a phone";
}

// A floor mirrors what stands on it, unless that is hidden from it. Copies below it look the same.
TEST_F(LaneOnScreen, FloorsShowWhatTheyShould) {
    LaneScene scene(kCoarse);
    const ImageData mirrored = Draw(scene);
    std::vector<MeshItem> copies;
    for (MeshItem& item : scene.items) {
        if (!item.castsShadow) continue;
        item.reflection = Reflection::Hidden;
        MeshItem copy = item;
        copy.reflection = Reflection::Copy;
        copy.castsShadow = false;
        for (const int i : {1, 5, 9, 13}) copy.place.m[i] *= -1; // y: upside down below the floor
        copies.push_back(copy);
    }
    EXPECT_GT(Difference(mirrored, Draw(scene), kBelowPins), 3);
    scene.items.insert(scene.items.end(), copies.begin(), copies.end());
    EXPECT_LT(Difference(mirrored, Draw(scene)), 0.1);
}

TEST_F(LaneOnScreen, OnlyCastersThrowShadows) {
    LaneScene scene(kCoarse);
    const ImageData withShadows = Draw(scene);
    for (MeshItem& item : scene.items) item.castsShadow = false;
    EXPECT_GT(Difference(withShadows, Draw(scene), kBesideBall), 4);
}

TEST_F(LaneOnScreen, ThingsThatLookAlikeAreDrawnTogether) {
    LaneScene scene(kCoarse);
    KeepOnlyTheBall(scene);
    const ImageData one = Draw(scene);
    const auto countDraws = [&] {
        renderCost.draws = 0;
        Draw(scene);
        return renderCost.draws;
    };
    const auto drawsOfOne = countDraws();
    for (const float x : {-0.3f, 0.3f}) {
        MeshItem another = scene.items[0];
        another.place.m[12] += x;
        scene.items.push_back(another);
    }
    EXPECT_EQ(countDraws(), drawsOfOne);
    EXPECT_GT(Difference(one, Draw(scene)), 1) << "each at its place";
}

TEST_F(LaneOnScreen, PicturesMayHaveAClearGround) {
    LaneScene scene(kCoarse);
    KeepOnlyTheBall(scene);
    for (const RenderQuality& quality : {RenderQuality{}, RenderQuality::Plain()}) {
        const ImageData image = Draw(scene, quality, false);
        const auto alpha = [&](int x, int y) { return image.pixels.at(std::size_t(y * kWidth + x) * 4 + 3); };
        EXPECT_EQ(alpha(0, 0), 0);
        EXPECT_EQ(alpha(kWidth / 2, 320), 255) << "the ball";
    }
}

TEST(Window, SaysWhyThereIsNone) {
    const ChangedVariable withoutGraphics("SDL_VIDEODRIVER", "dummy");
    std::string problem;
    EXPECT_FALSE(Window::Open({.hidden = true, .leastWidth = 10, .leastHeight = 10}, problem));
    EXPECT_THAT(problem, testing::HasSubstr("driver (dummy)"));
    EXPECT_FALSE(HasGraphics());
}

}
