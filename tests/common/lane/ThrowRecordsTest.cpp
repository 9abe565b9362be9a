/*
 * Checks how records of a throw are read back: samples are blended between two times and held
 * before the first and after the last, and pins are kept as bits of a mask, whose number of set
 * bits is the score.
 */
#include "common/lane/MatchThrowRecords.h"

#include <gtest/gtest.h>

using namespace game;

TEST(PlaybackData, IsEmptyUntilTheBallTouchesAPin) {
    const PlaybackData record;
    EXPECT_EQ(record.ballHitPinTime(), -1);
    EXPECT_FALSE(record.ExceedLastRecordTime(1e9f));
    EXPECT_EQ(record.GetThrowScore(), 0);
    EXPECT_EQ(record.SampleBallMovePos(1), XVector3{});
}

TEST(PlaybackData, FindsSamplesByTime) {
    PlaybackData record;
    SimulatePinMovementData pin(0);
    const XQuaternion turned = XQuaternion::AngleAxis(90, XVector3::Up());
    for (auto [z, t] : {std::pair{2.f, 1.f}, {4.f, 1.5f}}) {
        record.ballMoveData.push_back({{0, 0, z}, t});
        pin.RecordPositionData({0, 0, z}, t);
    }
    pin.RecordRotationData({}, 1);
    // A quaternion and its negative are the same turn. Blending must allow for that and go the
    // short way.
    pin.RecordRotationData({-turned.x, -turned.y, -turned.z, -turned.w}, 1.5f); // the same turn
    // Height 2 at second 1 and 4 at 1.5 give 3 at 1.25.
    for (auto [t, z] : {std::pair{0.f, 2.f}, {1.f, 2.f}, {1.25f, 3.f}, {1.5f, 4.f}, {9.f, 4.f}}) {
        EXPECT_EQ(record.SampleBallMovePos(t).z, z) << t;
        EXPECT_EQ(pin.SamplePosition(t).z, z) << t;
    }
    const XVector3 half = pin.SampleRotation(1.25f) * XVector3::Forward();
    EXPECT_NEAR(half.x, half.z, 1e-6f);
    // The long way round would be 135 degrees backwards, where x and z are equal too, but
    // negative.
    EXPECT_GT(half.x, 0);
    // At exactly the last time, the ball's record isn't exceeded yet, but the pin's is.
    EXPECT_FALSE(record.ExceedLastRecordTime(1.5f));
    EXPECT_TRUE(pin.ExceedLastRecordTime(1.5f));
}

TEST(PlaybackData, TakesTheResultFromThePins) {
    PlaybackData record;
    // All bits are set beforehand, so the result must replace them, not add to them.
    record.pinStatus = -1;
    const PinOutcome pins[] = {{0, true, true}, {3, true, false}, {9, false, true}}; // index, hit, active
    record.SetPinStatus(pins);
    EXPECT_TRUE(record.resultRecorded);
    EXPECT_EQ(record.pinStatus, 0b1001);
    // The bit set here is that of pin 3, which is hit and no longer active; pin 0 is hit but
    // active.
    EXPECT_EQ(record.pinActiveStatus, 0b1000);
    EXPECT_EQ(record.GetThrowScore(), 2);
    record.ResetPinStatus();
    EXPECT_EQ(record.GetThrowScore(), 0);
}

TEST(ThrowData, TellsWhereTheBallWasWhileItWasPlaced) {
    // The place comes first, then the time: halfway, at 1.5, it is 0.2.
    const std::vector<TimeStampParam<float>> samples{{0, 1}, {0.4f, 2}};
    for (auto [t, place] : {std::pair{0.f, 0.f}, {1.5f, 0.2f}, {3.f, 0.4f}})
        EXPECT_FLOAT_EQ(ThrowData::SampleBallHorizonPos(samples, t).value(), place) << t;
    EXPECT_FALSE(ThrowData::SampleBallHorizonPos({}, 1));
}

TEST(RoundThrowData, HasThreeThrows) {
    RoundThrowData round;
    // Throws count from 1 to 3; 0 and 4 must be ignored without harm to the others.
    for (int index = 0; index <= 4; index++) {
        const bool isThrow = index >= 1 && index <= 3;
        round.SetThrowPinStatus(index, 0b101);
        EXPECT_EQ(round.GetThrowScore(index), isThrow ? 2 : 0) << index;
    }
    EXPECT_TRUE(round.IsPinHit(3, 2));
    round.Clear();
    EXPECT_EQ(round.GetThrowPinStatus(3), 0);
}
