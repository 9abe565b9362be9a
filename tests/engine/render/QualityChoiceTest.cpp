#include "engine/render/QualityChoice.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(QualityChoice, FollowsWhatMostFramesTake) {
    const RenderQuality full, plain = RenderQuality::Plain(), least = RenderQuality::Least();
    const struct {
        double usual, hitch; // milliseconds, of five frames in six and of the sixth
        std::array<RenderQuality, 3> afterSeconds;
    } cases[] = {
        {4, 4, {full, full, full}},
        {4, 200, {full, full, full}}, // something was loading
        {30, 4, {plain, least, least}},
    };
    for (auto& c : cases) {
        QualityChoice choice;
        for (const RenderQuality& expected : c.afterSeconds) {
            for (int frame = 0; frame < 60; frame++) choice.NoteDrawing(frame % 6 ? c.usual : c.hitch);
            EXPECT_EQ(choice.Now(), expected) << c.usual << ' ' << c.hitch;
        }
    }
}

TEST(QualityChoice, JudgesByLateFramesWhereTheCardHasNoClock) {
    const std::pair<double, RenderQuality> cases[] = {{16.7, {}}, {8.3, {}}, {33.3, RenderQuality::Plain()}};
    for (auto& [milliseconds, expected] : cases) {
        QualityChoice choice;
        for (int frame = 0; frame < 60; frame++) choice.NoteFrame(milliseconds);
        EXPECT_EQ(choice.Now(), expected) << milliseconds;
    }
}
