// What the match server tells of the opponent's throws may be damaged or made up.
#include "game/play/match/OpponentThrows.h"

#include "common/wire/NetMsgHelper.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"

#include <gtest/gtest.h>

using namespace game;

namespace {

template <class T> ResponseWrapper Push(EMessageType type, const T& data, std::string record = {}) {
    return {.action = GetString(type),
            .data = NetMsgHelper::SerializeAndEncrypt(data),
            .extraData = std::move(record)};
}

std::string Packed(PlaybackData record) { return engine::ToBase64(GameUtil::PackThrowData(record)); }

}

TEST(OpponentThrows, ABadRecordLeavesRoomForAGoodOne) {
    OpponentThrows throws;
    throws.Reset(2);
    const TransmitThrowDataResponseData data{.roundIndex = 2, .throwIndex = 3, .pinStatus = 5};
    PlaybackData good;
    good.throwTime = 5;
    good.finishTime = 8;
    PlaybackData endless = good, faraway = good, unturned = good;
    endless.finishTime = -1;
    faraway.ballMoveData.push_back({{0, 0, 1e20f}, 7});
    unturned.pinMovementData[4].emplace(4).RecordPositionData({0, 0, 10}, 7);
    for (const std::string& record : {std::string(), std::string("no Base64!"), engine::ToBase64("no record"),
                                      Packed(endless), Packed(faraway), Packed(unturned)}) {
        throws.Take(Push(EMessageType::TransmitThrowData, data, record));
        ASSERT_TRUE(throws.At(2, 3).playbackData) << "the match goes on";
        EXPECT_EQ(throws.At(2, 3).playbackData->pinStatus, 5);
        EXPECT_GT(throws.At(2, 3).playbackData->finishTime, 0);
        EXPECT_FALSE(throws.At(2, 3).playbackData->pinMovementData[4]);
    }
    throws.Take(Push(EMessageType::TransmitThrowData, data, Packed(good)));
    ASSERT_TRUE(throws.At(2, 3).playbackData);
    EXPECT_EQ(throws.At(2, 3).playbackData->finishTime, good.finishTime);
    EXPECT_EQ(throws.At(2, 3).playbackData->pinStatus, 5) << "what the server counts";
}

TEST(OpponentThrows, KeepsWhatAProgramMakesUpWithinBounds) {
    OpponentThrows throws;
    throws.Reset(1);
    for (auto [round, throwIndex] : {std::pair{0, 1}, {2, 1}, {1, 0}, {1, 4}, {-1, -1}}) {
        throws.Take(Push(EMessageType::RemoteThrowBall,
                         RemoteThrowResponseData{.roundIndex = round, .throwIndex = throwIndex}));
        throws.Take(Push(EMessageType::BallOperation,
                         BallOperationResponseData{{{.roundIndex = round, .throwIndex = throwIndex}}}));
    }
    EXPECT_FALSE(throws.At(1, 1).throwReceived);
    throws.Take(
        Push(EMessageType::RemoteThrowBall, RemoteThrowResponseData{.roundIndex = 1,
                                                                    .throwIndex = 1,
                                                                    .releaseTime = 1e9f,
                                                                    .throwPos = {1e9f, 0, 0},
                                                                    .throwParam = {.velocityZ = 1e-9f}}));
    const auto& thrown = throws.At(1, 1);
    EXPECT_TRUE(thrown.throwReceived);
    EXPECT_LE(thrown.releaseTime, 60);
    EXPECT_LE(thrown.throwPos.x, 1);
    EXPECT_GE(thrown.throwParam.velocityZ, 1) << "it has to arrive";

    BallOperationResponseData flood;
    flood.ballOperation.resize(5000, {.ballIndex = -7, .roundIndex = 1, .throwIndex = 1});
    throws.Take(Push(EMessageType::BallOperation, flood));
    EXPECT_LE(thrown.ballMoveDataList.size(), 1000u);
}
