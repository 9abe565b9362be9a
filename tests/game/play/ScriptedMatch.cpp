/*
 * Plays the server's side of a match inside the test. HTTP requests get prepared replies, chosen
 * by the end of their URL; socket frames are decoded by type, noted in the inherited maps and
 * counters, and answered under the id of their request. The opponent's turns are simulated here
 * and pushed as messages of their own, set off by the client's questions about the remote round.
 * The script's settings are read when a frame arrives, so a test may change them in the middle of
 * a match.
 */
#include "tests/game/play/ScriptedMatch.h"

#include "common/lane/ThrowRecorder.h"
#include "common/lane/ThrowUtil.h"
#include "common/records/AccountRecords.h"
#include "common/records/MatchRecords.h"
#include "common/records/SeasonRecords.h"
#include "common/records/SeasonResultRecords.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Clock.h"
#include "engine/base/Digest.h"
#include "game/simulation/TuningAssets.h"

#include <gtest/gtest.h>

using namespace engine;

namespace game {

namespace {

template <class T> T ReadFrame(const RequestWrapper& frame) {
    // A frame that doesn't decode throws at value(), so a malformed request isn't passed over in
    // silence.
    return NetMsgHelper::Deserialize<T>(NetMsgHelper::GetDecryptedData(frame.data)).value();
}
// Keys sort by replay first, then round, then throw. The same round and throw after a tie is
// therefore another key.
template <class T> ScriptedMatch::Key KeyOfThrow(const T& data) {
    return {data.replayCount, data.roundIndex, data.throwIndex};
}

}

MatchResultResponseData ScriptedMatch::Result() {
    return {.win = true, .soloRewardInfo = MatchRewardInfo{.winScore = 10, .winNum = kPrize}};
}

MatchEndResponseData ScriptedMatch::EndBy(EMatchEndReason reason) {
    MatchEndResponseData end;
    // Assigning through the base reference fills just the inherited part, so the reason has to be
    // set separately.
    static_cast<MatchResultResponseData&>(end) = Result();
    end.reason = reason;
    return end;
}

// ---- what doesn't come over the socket

HttpReply ScriptedMatch::Answer(const HttpRequest& request) const {
    // The type is stripped of const and reference because decltype(data) is a const reference
    // here, which ServerMsg couldn't hold as a plain value.
    const auto with = [](const auto& data) {
        return HttpReply{.status = 200,
                         .body = NetMsgHelper::SerializeAndEncrypt(
                             ServerMsg<std::remove_cvref_t<decltype(data)>>{.data = data})};
    };
    // Comparing the end alone makes host and path prefix irrelevant. What no line below claims
    // gets a default-constructed reply.
    const auto is = [&](std::string_view route) { return request.url.ends_with(route); };
    if (isClosed && is("Heartbeat")) return with(HeartbeatResponse{"signed out"});
    if (liftedTo && is("MatchGetSeasonInfo")) return with(SeasonInfoResponse{1000, 99});
    if (liftedTo && is("SeasonResult"))
        return with(SeasonResultResponse{.eloSeason = 99, .belongings = {.eloScore = liftedTo}});
    if (is("BattleGetOpponentEmojiList")) return with(GetOpponentEmojiResponse{.leave = true});
    if (leaves > 0 && is("UserSyncData")) return with(SyncDataResponse{.matchCount = leaves}); // they count
    return {};
}

// ---- the socket

void ScriptedMatch::OnOpened(SocketId id) {
    // The newest connection takes the place of the last one, so pushes after a reconnection go
    // there. It is counted before a closed server cuts it: refused attempts count, too.
    socket = id;
    connections++;
    if (isClosed) Cut();
}

void ScriptedMatch::Receive(std::string_view text) {
    const auto frame = NetMsgHelper::Deserialize<RequestWrapper>(std::string(text)).value();
    // Silence also keeps the frame out of the notes: no throw, sync or leave is counted.
    if (isSilent) return;
    const auto is = [&](EMessageType type) { return frame.action == GetString(type); };
    const auto answer = [&](EMessageType type, const auto& data) { Push(type, data, frame.requestId); };
    const bool throwsAtOnce = !opponentIsLate && !opponentAims;
    if (is(EMessageType::RoundEnter)) {
        const Key turn = KeyOfThrow(ReadFrame<RoundEnterRequestData>(frame));
        // A repeated entry, as after a reconnection, is told how long the turn has lasted already,
        // since the clock isn't started again.
        answer(EMessageType::RoundEnter, RoundEnterResponseData{Elapsed(true, turn), false, isLastChance});
    } else if (is(EMessageType::BallOperation)) {
        told.push_back(ReadFrame<BallOperationRequestData>(frame).ballOperation);
    } else if (is(EMessageType::ThrowBall)) {
        const auto data = ReadFrame<ThrowBallRequestData>(frame);
        throwsHeard++;
        thrown.insert(KeyOfThrow(data));
        // A timeout is worth no pins at once. A record that follows for the same throw must count
        // 0 as well, or the comparison in OnPlayersRecord fails.
        if (data.isTimeout) mine[KeyOfThrow(data)] = 0;
        releasedAt = data.isTimeout ? 0 : data.releaseTime;
        answer(EMessageType::ThrowBall, TimeoutResponseData{data.isTimeout});
    } else if (is(EMessageType::UploadThrowData)) {
        OnPlayersRecord(frame);
    } else if (is(EMessageType::RemoteRoundEnter)) {
        const Key turn = KeyOfThrow(ReadFrame<RemoteRoundRequestData>(frame));
        const float elapsed = Elapsed(false, turn);
        answer(EMessageType::RemoteRoundEnter, RemoteRoundEnterResponseData{elapsed, offered});
        // The answer goes out before the throw, so the client hears of the turn first.
        if (throwsAtOnce) ThrowForOpponent(turn);
    } else if (is(EMessageType::RemoteRoundCheck)) {
        const Key turn = KeyOfThrow(ReadFrame<RemoteRoundRequestData>(frame));
        answer(EMessageType::RemoteRoundCheck, TimeoutResponseData{opponentIsLate});
        if (opponentIsLate) theirs[turn] = 0;
        if (throwsAtOnce) ThrowForOpponent(turn);
    } else if (is(EMessageType::SyncMatchData)) {
        syncs++;
        const auto data = ReadFrame<SyncMatchDataRequestData>(frame);
        // The request names no replay, so the highest one noted so far is taken.
        const Key turn{replays, data.roundIndex, data.throwIndex};
        // Just turns with a noted score are thrown again: a sync doesn't make an aiming opponent
        // throw.
        if (theirs.contains(turn)) ThrowForOpponent(turn); // whatever was lost comes again
        answer(EMessageType::SyncMatchData, SyncMatchDataResponseData{replays, false, turnTime});
    } else if (is(EMessageType::LeaveMatch)) {
        OnPlayerLeft(frame);
    } else if (is(EMessageType::MatchResult)) {
        results++;
        answer(EMessageType::MatchResult, Result());
    }
}

// The record travels beside the message, as Base64 in extraData, and has to agree with the pins
// the message claims. Its ThrowBall must have been heard before. If unpacking fails, the assertion
// returns early and no answer is sent.
void ScriptedMatch::OnPlayersRecord(const RequestWrapper& frame) {
    const auto data = ReadFrame<UploadThrowDataRequestData>(frame);
    const auto record = GameUtil::UnpackThrowData<PlaybackData>(FromBase64(frame.extraData.value()).value());
    ASSERT_TRUE(record);
    EXPECT_EQ(record->pinStatus, data.pinStatus);
    EXPECT_TRUE(thrown.contains(KeyOfThrow(data)));
    const int counted = isRecordLate ? 0 : data.pinStatus;
    // emplace keeps the first value. After mask 3 (pins 0 and 1) a repeated 3 passes, but a 7 for
    // the same throw fails.
    EXPECT_EQ(mine.emplace(KeyOfThrow(data), counted).first->second, counted)
        << "it was another throw before";
    Push(EMessageType::UploadThrowData, TimeoutResponseData{isRecordLate}, frame.requestId);
}

void ScriptedMatch::OnPlayerLeft(const RequestWrapper& frame) {
    leaves++;
    isShutDown = ReadFrame<LeaveMatchRequestData>(frame).isShutDown;
    Push(EMessageType::LeaveMatch, LeaveMatchResponseData(), frame.requestId);
    // The ready-made result is a win, so it is turned into a loss for the player who leaves. The
    // end is pushed after the answer, without a request id.
    MatchEndResponseData end = EndBy(EMatchEndReason::PlayerLeave);
    end.win = false;
    Push(EMessageType::MatchEnd, end);
}

// The first call for a turn stores the time and gives 0; later ones measure from there. Entered at
// 12 and again at 15, it gives 0, then 3. Both sides have their own entries.
float ScriptedMatch::Elapsed(bool isMine, Key turn) {
    replays = std::max(replays, std::get<0>(turn)); // after a tie
    const auto now = float(Clock::RealTime());
    return now - entered.emplace(std::pair(isMine, turn), now).first->second;
}

void ScriptedMatch::ThrowForOpponent(Key turn) {
    const auto [replay, round, throwIndex] = turn;
    // The scripted moves are changed in place, so that they carry the turn they are sent for.
    for (BallMoveData& move : operations) {
        move.roundIndex = round;
        move.throwIndex = throwIndex;
    }
    Push(EMessageType::BallOperation, BallOperationResponseData{operations});
    ThrowToRecord begin{.thrown = {.velocityX = swing, .velocityZ = 6.5f},
                        .ballPosition = {0, 0.11f, -5.3f},
                        .releaseTime = releaseTime};
    // The speed given here has to match velocityZ above, or the throw's announced end wouldn't fit
    // its course.
    begin.throwTime = begin.releaseTime + GameUtil::GetThrowDuration(6.5f, Tuning());
    Push(EMessageType::RemoteThrowBall, RemoteThrowResponseData{round, throwIndex, begin.releaseTime,
                                                                begin.ballPosition, false, begin.thrown});
    // Without a record the turn gets no score in theirs, so a sync won't repeat it either.
    if (!sendsRecords) return;

    constexpr int kAllPins = (1 << kPinCount) - 1;
    // A later throw meets what the one before left: after mask 3, pins 0 and 1 are missing. If all
    // fell, the rack is full again. Pins keep their numbers, so masks stay comparable.
    const int down = throwIndex > 1 ? theirs[{replay, round, throwIndex - 1}] : 0;
    for (int i = 0; i < kPinCount; i++)
        if (down == kAllPins || !GameUtil::IsBitMasked(down, i))
            begin.pins.push_back({i, GameUtil::GetPinPosition(begin.rackCentre, {}, i, kPinGap)});
    ThrowRecorder recorder(begin);
    const PlaybackData& record = recorder.Run();
    theirs[turn] = record.pinStatus;
    Push(EMessageType::TransmitThrowData,
         TransmitThrowDataResponseData{round, throwIndex, record.pinStatus, record.GetThrowScore(),
                                       record.finishTime},
         0, {}, ToBase64(GameUtil::PackThrowData(record)));
}

}
