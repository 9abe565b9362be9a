#include "engine/render/QualityChoice.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(QualityChoice, FollowsWhatMostFramesTake) {
    const RenderQuality full, plain = RenderQuality::Plain(), least = RenderQuality::Least();
    const struct {
        const char* name;
        double usual, everySixth; // milliseconds of frames
        std::array<RenderQuality, 3> afterSeconds;
    } cases[] = {
        {"quick", 4, 4, {full, full, full}},
        {"quick, but something is loading", 4, 200, {full, full, full}},
        {"slow", 30, 4, {plain, least, least}},
    };
    for (const auto& each : cases) {
        QualityChoice choice;
        for (const RenderQuality& expected : each.afterSeconds) {
            for (int frame = 0; frame < 60; frame++)
                choice.NoteDrawing(frame % 6 ? each.usual : each.everySixth);
            EXPECT_EQ(choice.Now(), expected) << each.name;
        }
    }
}

TEST(QualityChoice, JudgesByLateFramesWhereTheCardHasNoClock) {
    const RenderQuality full, plain = RenderQuality::Plain();
    for (const auto& [milliseconds, expected] : {std::pair{16.7, full}, {8.3, full}, {33.3, plain}}) {
        QualityChoice choice;
        for (int frame = 0; frame < 60; frame++) choice.NoteFrame(milliseconds);
        EXPECT_EQ(choice.Now(), expected) << milliseconds;
    }
}
