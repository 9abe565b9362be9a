#include "game/api/BattleRequests.h"

#include "engine/base/Text.h"
#include "game/core/signal/SignalMgr.h"
#include "game/net/GameRequestManager.h"
#include "tests/game/api/RouteFixture.h"

#include <gmock/gmock.h>

using namespace game;
using testing::ElementsAre;

namespace {

class BattleRequestsTest : public RouteFixture {
protected:
    BattleRequestsTest() {
        onFrame = [this](engine::SocketId from, std::string_view text) {
            frames.push_back(NetMsgHelper::Deserialize<RequestWrapper>(text).value());
            if (reply.empty()) return;
            Push(from, frames.back().action, frames.back().requestId);
        };
        Module<GameRequestManager>::Create().EstablishConnection();
        Module<MatchInfoKeeper>::Instance()->matchUuid = "m";
        Friends().challengeMatchUuid = "next";
        Step();
    }
    ~BattleRequestsTest() override { Module<GameRequestManager>::Destroy(); }

    void Push(engine::SocketId to, std::string action, int requestId = -1) {
        transport.SendTo(to, engine::WriteJson(ResponseWrapper{
                                 .action = std::move(action), .data = reply, .requestId = requestId}));
    }
    void Step() {
        for (int i = 0; i < 3; i++) {
            engine::Clock::Advance(0.1f);
            transport.Step();
            Module<GameRequestManager>::Instance()->Update();
        }
    }
    std::vector<RequestWrapper> frames;
    std::string reply; // to every request, encoded
};

TEST_F(BattleRequestsTest, SayWhatTheServerExpects) {
    const MatchTurn turn{3, 2, 1};
    ThrowBallRequestData ball;
    ball.throwParam.velocityZ = 4;
    UploadThrowDataRequestData upload;
    upload.score = 9;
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
        frames.clear();
        request->Send();
        Step();
        ASSERT_EQ(frames.size(), 1u) << request->Name();
        EXPECT_EQ(frames[0].action, request->Name());
        EXPECT_EQ(NetMsgHelper::GetDecryptedData(frames[0].data), engine::ReplaceAll(json, "@", player));
        EXPECT_EQ(frames[0].extraData.value_or(""), request->Name() == "UploadThrowData" ? "cmVjb3Jk" : "");
    }
}

TEST_F(BattleRequestsTest, EachMatchPaysOnce) {
    MatchEndResponseData result;
    result.win = true;
    result.soloRewardInfo = MatchRewardInfo{.winScore = 5, .currencyType = CurrencyType::Coin, .winNum = 300};
    result.soloMaxCount = 3;
    result.firstFreeOpenCard = true;
    reply = NetMsgHelper::SerializeAndEncrypt(result);
    auto request = BattleRequests::MatchResult();
    auto ends = Module<GameRequestManager>::Instance()->onMessage.Add([](const ResponseWrapper& frame) {
        BattleRequests::StoreMatchResult(NetMsgHelper::GetResponseData<MatchEndResponseData>(frame).value());
    });
    request->SendContinously(2);
    Step();
    EXPECT_EQ(Player().coin, 300);
    EXPECT_EQ(Player().eloScore, 5);
    EXPECT_EQ(Player().MaxFreeAwardCount, 3);
    EXPECT_TRUE(Player().FirstFreeOpenCard);

    Module<MatchInfoKeeper>::Instance()->matchUuid = "another";
    BattleRequests::MatchResult()->Send();
    Step();
    EXPECT_EQ(Player().coin, 600);

    const int rating = Player().eloScore;
    Module<MatchInfoKeeper>::Instance()->matchUuid = "for the club";
    Module<MatchInfoKeeper>::Instance()->matchType = EMatchType::FriendChallenge;
    BattleRequests::MatchResult()->Send();
    Step();
    EXPECT_EQ(Player().eloScore, rating) << "the points are the club's";
    EXPECT_FALSE(Player().FirstFreeOpenCard) << "whatever the ladder's match has left";
}

TEST_F(BattleRequestsTest, ChatKeepsItsNewestMessages) {
    ClubManager& club = *Module<ClubManager>::Instance();
    int changes = 0;
    auto changed = SignalMgr::Subscribe<EGameEvent::SyncChatList>([&] { changes++; });
    auto taking = Module<GameRequestManager>::Instance()->onMessage.Add(BattleRequests::TakeChatFrame);
    club.ChatStack.resize(ClubManager::ChatMessageLimit);

    reply = NetMsgHelper::SerializeAndEncrypt(
        SyncChatListResponse{{{.chatId = 1}, {.chatId = 2}, {.chatId = 3}}});
    BattleRequests::SyncChatList(0)->Send();
    Step();
    EXPECT_EQ(club.ChatStack.size(), ClubManager::ChatMessageLimit + 3);
    EXPECT_EQ(club.NewestChatId(), 3);

    reply = NetMsgHelper::SerializeAndEncrypt(SyncChatListResponse{{{.chatId = 4}}});
    BattleRequests::SendMessage(3, EChatMsgType::Emoji, "1")->Send();
    Step();
    EXPECT_EQ(club.ChatStack.size(), ClubManager::ChatMessageLimit + 1);
    EXPECT_EQ(club.NewestChatId(), 4);
    EXPECT_EQ(club.CompleteUpTo, 3) << "others may be missing before one that comes by itself";
    EXPECT_EQ(changes, 2);

    reply = NetMsgHelper::SerializeAndEncrypt(SyncChatListResponse{});
    BattleRequests::SyncChatList(4)->Send();
    Step();
    EXPECT_EQ(changes, 2);
}

}
