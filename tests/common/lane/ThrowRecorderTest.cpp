/*
 * Simulates whole throws and checks the records that come out. Throw builds the start from a mask
 * of standing pins, and ThrowRecorder's Run returns the record by reference, so the recorder has
 * to outlive its use. Times in a record count from the start of the turn, not from the release.
 */
#include "common/lane/ThrowRecorder.h"
#include "common/lane/LaneGeometry.h"

#include <gtest/gtest.h>

using namespace game;

namespace {

constexpr float kThrowTime = 7; // seconds of the turn, when the ball leaves the hand
constexpr int kAllPins = 0x3ff;

// `standing`: a mask of pins.
ThrowToRecord Throw(ThrowParam thrown, int standing = kAllPins) {
    ThrowToRecord begin{.thrown = thrown, .ballPosition = {0, 0.11f, -5.3f}, .throwTime = kThrowTime};
    // Each pin keeps its own index, even when others are missing, so the bits of the result match
    // those of the mask.
    for (int i = 0; i < kPinCount; i++)
        if (GameUtil::IsBitMasked(standing, i))
            begin.pins.push_back({i, GameUtil::GetPinPosition(begin.rackCentre, {}, i, kPinGap)});
    return begin;
}

// Whatever happens to a throw, its record has an end, and only pins that stood can fall.
TEST(ThrowRecorder, EveryThrowEnds) {
    const struct {
        const char* name;
        ThrowParam thrown;
        int standing;
        bool hits, endsInGutter;
    } cases[] = {
        {"among the pins", {.velocityX = 0.03f, .velocityZ = 6.5f}, kAllPins, true, false},
        {"the second ball", {.velocityX = 0.03f, .velocityZ = 6.5f}, 0x0f1, true, false},
        {"past the last pin", {.velocityZ = 6}, 1 << 6, false, false},
        {"into the gutter", {.velocityX = 1, .velocityZ = 5}, kAllPins, false, true},
        {"too weak to arrive", {.velocityZ = 0.1f}, kAllPins, false, false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        ThrowRecorder recorder(Throw(each.thrown, each.standing));
        const PlaybackData& record = recorder.Run();
        EXPECT_TRUE(record.resultRecorded);
        EXPECT_GT(record.finishTime, kThrowTime);
        // For the second ball, 0x0f1 lets only pins 0 and 4 to 7 fall.
        EXPECT_EQ(record.pinStatus & ~each.standing, 0);
        // Without a touch the time is -1.
        EXPECT_EQ(record.ballHitPinTime() > 0, each.hits);
        EXPECT_EQ(record.GetThrowScore() > 0, each.hits);
        // A ball in the gutter ends the record at that very moment; in the other cases the two
        // times must differ.
        EXPECT_EQ(record.enterGutterTime == record.finishTime, each.endsInGutter);
        for (int i = 0; i < kPinCount; i++)
            EXPECT_TRUE(record.pinMovementData[i] || !record.IsPinHit(i)) << "nobody would see it fall";
    }
}

// Playback draws the ball by formula up to the first pin, and by the record from there.
TEST(ThrowRecorder, TheRecordGoesOnWhereTheFormulaEnds) {
    const ThrowToRecord begin =
        Throw({.velocityX = 0.5f, .velocityZ = 6, .acceleration = -0.35f, .velocityXOffset = 0.01f});
    ThrowRecorder recorder(begin);
    const PlaybackData& record = recorder.Run();
    // With no touch, the time of -1 would make the comparison below meaningless.
    ASSERT_GT(record.ballHitPinTime(), kThrowTime);
    ThrowParam path = begin.thrown;
    // The formula has to start from the sideways speed that the record holds, which may differ
    // from the one thrown.
    path.velocityX = record.velocityX;
    const engine::Vec3 reached =
        LaneGeometry{}.PathPoint(record.ballThrowPos, path, record.ballHitPinTime() - kThrowTime);
    ASSERT_FALSE(record.ballMoveData.empty());
    // Within 5 centimetres, or the ball would visibly jump when playback changes over.
    EXPECT_LT((record.ballMoveData.front().v - reached).Length(), 0.05f);
}

}
