#include "common/wire/ThrowCodec.h"

#include "common/lane/MatchThrowRecords.h"
#include "engine/base/Compress.h"
#include "engine/base/Digest.h"
#include "engine/base/Guard.h"
#include "tests/common/wire/ForeignRecords.h"
#include "tests/engine/base/CaughtLog.h"

#include <gmock/gmock.h>

using namespace game;

namespace {

std::string BytesOf(const char* foreign) { return engine::FromBase64(foreign).value(); }
// What the bytes are once they aren't compressed any more.
std::string GraphOf(const char* foreign) { return engine::Gunzip(BytesOf(foreign), 1 << 20).value(); }

template <class T> std::string Bytes(T value) {
    return std::string(reinterpret_cast<const char*>(&value), sizeof value);
}
// With `from` replaced where it stands first.
std::string Changed(std::string graph, std::string_view from, std::string_view to) {
    const std::size_t at = graph.find(from);
    if (at == graph.npos) throw std::runtime_error("It isn't there");
    return graph.replace(at, from.size(), to);
}

TEST(ThrowCodec, ReadsWhatOtherWritersSend) {
    const auto record = GameUtil::UnpackThrowData<PlaybackData>(BytesOf(kForeignPlayback));
    ASSERT_TRUE(record);
    EXPECT_EQ(record->releaseTime, 1.5f);
    EXPECT_EQ(record->veloctyZ, 7);
    EXPECT_EQ(record->stickRatio, (XVector2{0.125f, 0.75f}));
    EXPECT_EQ(record->finishTime, 9);
    EXPECT_TRUE(record->resultRecorded);
    EXPECT_EQ(record->pinStatus, 9);
    EXPECT_EQ(record->ballThrowPos, (XVector3{0.25f, 0.11f, -5.25f}));
    ASSERT_EQ(record->ballMoveData.size(), 1u);
    EXPECT_EQ(record->ballMoveData[0].v, (XVector3{0, 0, 10}));
    EXPECT_FALSE(record->pinMovementData[0]);
    ASSERT_TRUE(record->pinMovementData[3]);
    const SimulatePinMovementData& pin = *record->pinMovementData[3];
    EXPECT_EQ(pin.pinIndex, 3);
    EXPECT_EQ(pin.hitTime, 2.5f);
    EXPECT_EQ(pin.SamplePosition(0), (XVector3{3, 0, 0.5f}));
    EXPECT_EQ(pin.SampleRotation(9), XQuaternion{});
}

TEST(ThrowCodec, ReadsTheThrowsOfOlderMatches) {
    const auto older = GameUtil::UnpackThrowData<ThrowData>(BytesOf(kForeignThrow));
    ASSERT_TRUE(older && older->ball);
    EXPECT_EQ(older->ball->uuid, "ball-1");
    EXPECT_EQ(older->ball->remainDuration, 5'000'000'000);
    EXPECT_EQ(older->ball->curAttr, EquipAttribute::Aim);
    EXPECT_FALSE(older->pin);
    EXPECT_EQ(older->ballChangeData.at(0).v.id, 4);
    EXPECT_EQ(older->adjustDataList.at(0).ballAdjustData.at(0).v, 0.25f);
    EXPECT_EQ(older->chooseBallIndexList, (std::vector{2, 0, 1}));
    EXPECT_EQ(older->chooseIndex, 2);
}

template <class T> void ExpectSameAfterAnotherWay(const char* foreign) {
    const auto record = GameUtil::UnpackThrowData<T>(BytesOf(foreign));
    ASSERT_TRUE(record);
    const std::string packed = GameUtil::PackThrowData(*record);
    const auto again = GameUtil::UnpackThrowData<T>(packed);
    ASSERT_TRUE(again);
    EXPECT_EQ(GameUtil::PackThrowData(*again), packed);
}

TEST(ThrowCodec, ARecordSurvivesTheWay) {
    ExpectSameAfterAnotherWay<PlaybackData>(kForeignPlayback);
    ExpectSameAfterAnotherWay<ThrowData>(kForeignThrow);
    const auto untouched = GameUtil::UnpackThrowData<PlaybackData>(GameUtil::PackThrowData(PlaybackData{}));
    ASSERT_TRUE(untouched);
    EXPECT_EQ(untouched->ballHitPinTime(), -1);
}

TEST(ThrowCodec, RefusesWhatIsNoSoundRecord) {
    const std::string good = GraphOf(kForeignPlayback);
    const std::string hitTime = Bytes(2.5f), pin = Bytes<std::int16_t>(3) + hitTime;
    const std::string tenPins("\0\1\0\0\0\x0a", 6), elevenPins("\0\1\0\0\0\x0b", 6);
    const std::pair<const char*, std::string> cases[] = {
        {"another record", GraphOf(kForeignThrow)},
        {"another class", Changed(good, "Data.PlaybackData", "Data.PlaybackDatb")},
        {"another member", Changed(good, "ballRadius", "ballRadiut")},
        {"another library", Changed(good, "Lanecrest", "Lanecresu")},
        {"no number", Changed(good, Bytes(1.5f), Bytes(NAN))},
        {"infinite", Changed(good, Bytes(1.5f), Bytes(INFINITY))},
        {"pin 10", Changed(good, pin, Bytes<std::int16_t>(10) + hitTime)},
        {"pin -1", Changed(good, pin, Bytes<std::int16_t>(-1) + hitTime)},
        {"eleven pins", Changed(good, tenPins, elevenPins)},
        {"data after the end", good + good},
    };
    for (const auto& [what, graph] : cases) {
        const CaughtLog log;
        EXPECT_FALSE(GameUtil::UnpackThrowData<PlaybackData>(engine::Gzip(graph))) << what;
        EXPECT_THAT(log.lines, testing::ElementsAre(testing::StartsWith("Get throw data error "))) << what;
    }
}

TEST(ThrowCodec, EndsAnywhereWithoutHarm) {
    const CaughtLog log;
    const std::string good = GraphOf(kForeignThrow);
    for (std::size_t size = 0; size < good.size(); size += 7)
        ASSERT_FALSE(GameUtil::UnpackThrowData<ThrowData>(engine::Gzip(good.substr(0, size)))) << size;
    EXPECT_FALSE(GameUtil::UnpackThrowData<ThrowData>("no gzip"));
    EXPECT_FALSE(GameUtil::UnpackThrowData<ThrowData>(engine::Gzip(std::string(8 << 20, '\0')))) << "expands";
}

TEST(ThrowCodec, NoBytesAreNoRecordAndNoError) {
    const CaughtLog log;
    EXPECT_FALSE(GameUtil::UnpackThrowData<ThrowData>(""));
    EXPECT_EQ(log.faults, "");
}

TEST(ThrowCodec, BringsRotationsToLengthOneAndRefusesThoseWithout) {
    const auto sent = [](XQuaternion rotation) {
        PlaybackData record;
        record.pinMovementData[2].emplace(2).RecordRotationData(rotation, 1);
        return GameUtil::UnpackThrowData<PlaybackData>(GameUtil::PackThrowData(record));
    };
    const auto rotationOf = [&](XQuaternion rotation) {
        return sent(rotation).value().pinMovementData[2].value().SampleRotation(1);
    };
    EXPECT_EQ(rotationOf({0, 30, 0, -40}), (XQuaternion{0, 0.6f, 0, -0.8f}));
    const XQuaternion turned = engine::Quat::Euler({20, 130, 7});
    EXPECT_EQ(rotationOf(turned), turned);
    const CaughtLog log;
    EXPECT_FALSE(sent({0, 0, 0, 0}));
    EXPECT_FALSE(sent({0, 1e-30f, 0, 0}));
    EXPECT_FALSE(sent({0, 1e30f, 0, 0}));
}

TEST(ThrowCodec, KeepsStrikesPlain) {
    TutorialStrikeData strike;
    strike.velocityZ = 6;
    strike.pinMovementData.resize(10);
    strike.pinMovementData[9].emplace(9).RecordPositionData({1, 2, 3}, 4);
    strike.ballMoveData.push_back({{0, 0, 9}, 3});
    strike.pinActiveStatus = 5;
    const std::string bytes = GameUtil::GetStrikeData(strike);
    EXPECT_EQ(bytes.at(0), 0) << "it isn't compressed";
    const TutorialStrikeData back = GameUtil::GetStrikeData(bytes);
    EXPECT_EQ(back.velocityZ, 6);
    EXPECT_EQ(back.ballHitPinTime(), 3);
    EXPECT_EQ(back.pinMovementData.at(9).value().SamplePosition(4), (XVector3{1, 2, 3}));
    EXPECT_EQ(back.pinActiveStatus, 5);
    EXPECT_THROW(GameUtil::GetStrikeData("no strike"), engine::Fault);
}

}
