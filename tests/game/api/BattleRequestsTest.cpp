/*
 * Sends the requests of a match through a real connection manager to a server played by the
 * fixture, then looks at the frames it heard and at what the answers change in the player, the
 * match and the chat. The fixture connects first. After that a test picks an answer with
 * AnswerWith, and Send passes the request and gives the connection a few updates, so that its
 * effects are there when Send returns. Without an answer the server only records. The payment
 * tests build on this with one fixed result and a second listener for it.
 */
#include "game/api/BattleRequests.h"

#include "engine/base/Text.h"
#include "game/core/signal/SignalMgr.h"
#include "game/net/GameRequestManager.h"
#include "tests/game/api/RouteFixture.h"

#include <gmock/gmock.h>

using namespace game;
using testing::ElementsAre;

namespace {

// The player is connected to a match server, and in the match "m".
class BattleRequestsTest : public RouteFixture {
protected:
    BattleRequestsTest() {
        // This is in place before the connection is made, so that no frame is missed. A frame that
        // can't be read throws at value() instead of being left out. Each is stored before it is
        // answered, since the answer is built from the stored one.
        onFrame = [this](engine::SocketId from, std::string_view text) {
            frames.push_back(NetMsgHelper::Deserialize<RequestWrapper>(text).value());
            if (!reply.empty()) Answer(from, frames.back());
        };
        Module<GameRequestManager>::Create().EstablishConnection();
        // These two differ so that the frames show which one a request takes: FriendChallengeReady
        // says "next", the requests within a match say "m".
        Match().matchUuid = "m";
        Friends().challengeMatchUuid = "next";
        Deliver();
    }
    // Runs before the members of this class go, so the connection is gone before the frames and
    // the reply that onFrame uses.
    ~BattleRequestsTest() override { Module<GameRequestManager>::Destroy(); }

    void Deliver() { // what is on its way, and the answer to it
        // The clock moves by 0.3 seconds in all. In each round the transport steps before the
        // connection updates, so that the connection can take what has just come.
        for (int frame = 0; frame < 3; frame++) {
            engine::Clock::Advance(0.1f);
            transport.Step();
            MatchConnection().Update();
        }
    }
    void Send(IBattleRequest& request) {
        request.Send();
        Deliver();
    }
    // Holds for all later requests, whatever their action, until the next call. So a test calls it
    // before it sends.
    template <class T> void AnswerWith(const T& data) { reply = NetMsgHelper::SerializeAndEncrypt(data); }

    std::vector<RequestWrapper> frames; // that the server has heard

private:
    void Answer(engine::SocketId from, const RequestWrapper& request) {
        // The action and the id are those of the request, which ties the answer to it. The data is
        // already encoded by AnswerWith and goes in as it is.
        const ResponseWrapper answer{.action = request.action, .data = reply, .requestId = request.requestId};
        transport.SendTo(from, engine::WriteJson(answer));
    }
    std::string reply; // to every request, encoded; empty: none
};

TEST_F(BattleRequestsTest, SayWhatTheServerExpects) {
    // Three different numbers, so that mixed up fields would show: they come out as roundIndex 3,
    // throwIndex 2 and replayCount 1. SyncMatchData leaves out the last.
    const MatchTurn turn{3, 2, 1};
    ThrowBallRequestData ball;
    // Only this field and the score below are set. The others show that defaults are written too,
    // not left out.
    ball.throwParam.velocityZ = 4;
    UploadThrowDataRequestData upload;
    upload.score = 9;
    // "@" stands for who asks.
    const std::pair<std::shared_ptr<IBattleRequest>, const char*> cases[] = {
        {BattleRequests::MatchSearch(), R"({"matchType":0,"tournamentUuid":"","betCoin":0,"sceneId":0,@})"},
        {BattleRequests::MatchSearchCancel(), R"({"matchType":0,"tournamentUuid":"",@})"},
        {BattleRequests::FriendChallengeReady(), R"({"matchUuid":"next",@})"},
        {BattleRequests::RoundEnter(turn),
         R"({"matchUuid":"m","roundIndex":3,"throwIndex":2,"ballIndexList":[],"replayCount":1,@})"},
        {BattleRequests::ThrowBall(turn, ball),
         R"({"matchUuid":"m","roundIndex":3,"throwIndex":2,"isTimeout":false,"releaseTime":0,)"
         R"("throwPos":{"x":0,"y":0,"z":0},"ballIndex":0,"replayCount":1,"throwParam":{"velocityX":0,)"
         R"("velocityZ":4,"acceleration":0,"velocityXOffset":0,"stickRatio":{"x":0,"y":0},"lineLength":0},@})"},
        {BattleRequests::UploadThrowData(turn, upload, "cmVjb3Jk"),
         R"({"matchUuid":"m","roundIndex":3,"throwIndex":2,"pinStatus":0,"score":9,"finishTime":0,"replayCount":1,@})"},
        {BattleRequests::RemoteRoundEnter(turn),
         R"({"matchUuid":"m","roundIndex":3,"throwIndex":2,"replayCount":1,@})"},
        {BattleRequests::RemoteRoundCheck(turn),
         R"({"matchUuid":"m","roundIndex":3,"throwIndex":2,"replayCount":1,@})"},
        {BattleRequests::SyncMatchData(turn), R"({"matchUuid":"m","roundIndex":3,"throwIndex":2,@})"},
        {BattleRequests::MatchResult(), R"({"matchUuid":"m",@})"},
        {BattleRequests::LeaveMatch(true), R"({"matchUuid":"m","isShutDown":true,@})"},
        {BattleRequests::SyncChatList(7), R"({"chatId":7,@})"},
        {BattleRequests::SendMessage(7, EChatMsgType::Emoji, "12"),
         R"({"chatId":7,"type":0,"message":"12",@})"},
    };
    const std::string player = "\"requestPlayer\":" + NetMsgHelper::Serialize(Player().playerIdInfo());
    for (auto& [request, json] : cases) {
        // Without this, the frames of earlier cases would count as well. Exactly one frame must
        // come from each request, and the ASSERT ends the test before frames[0] is read from an
        // empty list.
        frames.clear();
        Send(*request);
        ASSERT_EQ(frames.size(), 1u) << request->Name();
        EXPECT_EQ(frames[0].action, request->Name());
        EXPECT_EQ(NetMsgHelper::GetDecryptedData(frames[0].data), engine::ReplaceAll(json, "@", player));
        // The record of a throw travels beside the encrypted data, not in it. The other requests
        // have no such extra.
        EXPECT_EQ(frames[0].extraData.value_or(""), request->Name() == "UploadThrowData" ? "cmVjb3Jk" : "");
    }
}

// Each match ends with the same result: 300 coins and 5 points for its winner.
class MatchPaymentTest : public BattleRequestsTest {
protected:
    MatchPaymentTest() {
        MatchEndResponseData result;
        result.win = true;
        result.soloRewardInfo =
            MatchRewardInfo{.winScore = 5, .currencyType = CurrencyType::Coin, .winNum = 300};
        result.soloMaxCount = 3;
        result.firstFreeOpenCard = true;
        AnswerWith(result);
    }
    // The play takes the result from the server's frame, the request from its answer.
    const engine::Connection play = MatchConnection().onMessage.Add([](const ResponseWrapper& frame) {
        // The base has connected by the time this member is made. From here each result is stored
        // by this listener too, besides what the request does with its answer, so the tests would
        // see 600 coins instead of 300 if both paid.
        const auto result = NetMsgHelper::GetResponseData<MatchEndResponseData>(frame);
        BattleRequests::StoreOnlineResult(result.value());
    });
};

TEST_F(MatchPaymentTest, ComesOnceForEachMatch) {
    const auto request = BattleRequests::MatchResult();
    request->SendContinously(2);
    Deliver();
    EXPECT_EQ(Player().coin, 300);
    EXPECT_EQ(Player().eloScore, 5);
    EXPECT_EQ(Player().MaxFreeAwardCount, 3);
    EXPECT_TRUE(Player().FirstFreeOpenCard);

    // Only the uuid is new, the result is the same. That is enough to be paid again: 300 + 300 =
    // 600.
    Match().matchUuid = "another";
    Send(*BattleRequests::MatchResult());
    EXPECT_EQ(Player().coin, 600);
}

TEST_F(MatchPaymentTest, GivesNoPointsForAChallenge) {
    // Not zero, so that both faults would show: points added would give 15, points overwritten
    // would give 5.
    Player().eloScore = 10;
    // The result says true as well, so the false expected below can only come from the challenge
    // clearing it.
    Player().FirstFreeOpenCard = true; // from a match of the ladder
    Match().matchType = EMatchType::FriendChallenge;
    Send(*BattleRequests::MatchResult());
    EXPECT_EQ(Player().coin, 300);
    EXPECT_EQ(Player().eloScore, 10) << "the points are the club's";
    EXPECT_FALSE(Player().FirstFreeOpenCard);
}

TEST_F(BattleRequestsTest, ChatKeepsItsNewestMessages) {
    int changes = 0;
    const auto counting = SignalMgr::Subscribe<EGameEvent::SyncChatList>([&] { changes++; });
    const auto taking = MatchConnection().onMessage.Add(BattleRequests::TakeChatFrame);
    // Starts with a full stack, so that every further message goes beyond the limit.
    Clubs().ChatStack.resize(ClubManager::ChatMessageLimit);

    AnswerWith(SyncChatListResponse{{{.chatId = 1}, {.chatId = 2}, {.chatId = 3}}});
    Send(*BattleRequests::SyncChatList(0));
    EXPECT_EQ(Clubs().ChatStack.size(), ClubManager::ChatMessageLimit + 3);
    EXPECT_EQ(Clubs().NewestChatId(), 3);

    AnswerWith(SyncChatListResponse{{{.chatId = 4}}});
    Send(*BattleRequests::SendMessage(3, EChatMsgType::Emoji, "1"));
    // Three messages were above the limit before this one. The stack is back at the limit with
    // only the new one on top, so the limit isn't a strict maximum: a batch that has just come may
    // exceed it.
    EXPECT_EQ(Clubs().ChatStack.size(), ClubManager::ChatMessageLimit + 1) << "older ones go";
    EXPECT_EQ(Clubs().NewestChatId(), 4);
    EXPECT_EQ(Clubs().CompleteUpTo, 3) << "others may be missing before one that comes by itself";
    // One signal for each of the two answers that brought something new, however many messages it
    // held.
    EXPECT_EQ(changes, 2);

    AnswerWith(SyncChatListResponse{});
    Send(*BattleRequests::SyncChatList(4));
    EXPECT_EQ(changes, 2) << "nothing is new";
}

}
