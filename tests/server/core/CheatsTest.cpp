// A client of somebody's own that plays to win. Each case is a way that would have paid.
#include "common/lane/ThrowUtil.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "server/rules/Judge.h"
#include "tests/server/PairTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr int kRack = (1 << kPinCount) - 1;

struct Cheat {
    const char* name;
    std::function<void(ThrowBallRequestData&)> thrown = nullptr;
    std::function<void(PlaybackData&)> record = nullptr;
    std::optional<std::string> text = {}; // in place of the record
};

void FellAll(PlaybackData& record) { record.pinStatus = record.pinActiveStatus = kRack; }
void TouchAll(PlaybackData& record) {
    FellAll(record);
    for (int i = 0; i < kPinCount; i++) {
        SimulatePinMovementData& pin = record.pinMovementData[std::size_t(i)].emplace(i);
        pin.hitTime = record.ballHitPinTime();
        pin.RecordPositionData(GameUtil::GetPinPosition(kRackCentre, {}, i, kPinGap), pin.hitTime);
        pin.RecordRotationData({}, pin.hitTime);
    }
}

const Cheat kCheats[] = {
    {"more pins than it has felled"},
    {"no record", {}, {}, ""},
    {"unreadable", {}, {}, "AAAA"},
    {"no Base64", {}, {}, "!"},
    {"an empty one", {}, [](PlaybackData& record) { record = {}; }},
    {"pins that nothing touched",
     {},
     [](PlaybackData& record) {
         record.pinMovementData = {};
         FellAll(record);
     }},
    {"pins that stand", {}, TouchAll},
    {"without a ball",
     {},
     [](PlaybackData& record) {
         TouchAll(record);
         record.ballMoveData.clear();
     }},
    {"a ball like a wall", {}, [](PlaybackData& record) { record.ballRadius = 0.5f; }},
    {"a start at the pins", [](ThrowBallRequestData& data) { data.throwPos.z = 9; },
     [](PlaybackData& record) { record.ballThrowPos.z = 9; }},
    {"like a bullet", [](ThrowBallRequestData& data) { data.throwParam.velocityZ = 40; },
     [](PlaybackData& record) { record.veloctyZ = 40; }},
    {"not as it was thrown", {}, [](PlaybackData& record) { record.acceleration += 0.5f; }},
    {"when the match is long over", {}, [](PlaybackData& record) { record.finishTime = 1e6f; }},
};

class CheatsTest : public PairTest {
protected:
    static auto Playing(const Cheat& cheat) {
        return [&cheat](RequestWrapper& request) {
            const auto text = NetMsgHelper::DecodePayload(request.data).value();
            if (request.action == "ThrowBall" && cheat.thrown) {
                auto data = NetMsgHelper::Deserialize<ThrowBallRequestData>(text).value();
                cheat.thrown(data);
                request.data = NetMsgHelper::SerializeAndEncrypt(data);
            } else if (request.action == "UploadThrowData") {
                auto data = NetMsgHelper::Deserialize<UploadThrowDataRequestData>(text).value();
                auto record = GameUtil::UnpackThrowData<PlaybackData>(
                                  engine::FromBase64(request.extraData.value()).value())
                                  .value();
                if (cheat.record) cheat.record(record);
                data.pinStatus = cheat.record ? record.pinStatus : kRack;
                data.score = GameUtil::GetScore(data.pinStatus);
                request.data = NetMsgHelper::SerializeAndEncrypt(data);
                request.extraData = cheat.text.value_or(engine::ToBase64(GameUtil::PackThrowData(record)));
            }
        };
    }
};

TEST_F(CheatsTest, WinNoMatch) {
    int round = 0;
    for (const Cheat& cheat : kCheats) {
        SCOPED_TRACE(cheat.name);
        Player honest = MakePlayer(engine::Concat("honest", ++round).c_str(), 300),
               cheater = MakePlayer(engine::Concat("cheater", round).c_str(), 300);
        Connect(1, honest, 1);
        Connect(2, cheater, 2, true, Playing(cheat));
        ASSERT_TRUE(Play(honest, cheater));
        EXPECT_GT(Owned(honest.client).eloScore, 300);
        EXPECT_LT(Owned(cheater.client).eloScore, 300);
        EXPECT_LT(Owned(cheater.client).coin, cheater.account.coin);
    }
}

TEST_F(CheatsTest, TradeNoVictories) {
    Player winner = MakePlayer("winner", 0), loser = MakePlayer("loser", 0);
    const int fee = tables.Find<SceneConfigData>(0)->enterFee;
    const auto leave = [](RequestWrapper& request) {
        if (request.action == "RoundEnter" || request.action == "RemoteRoundEnter")
            request.action = "LeaveMatch";
    };
    int met = 0;
    for (; met < 20; met++) {
        Connect(1, winner, 1);
        Connect(2, loser, 2, true, leave);
        Play(winner, loser);
        if (winner.game->MatchId().empty()) break;
    }
    EXPECT_LT(met, 10) << "the same two";
    EXPECT_GT(met, 2);
    EXPECT_EQ(Owned(winner.client).eloScore, 0);
    EXPECT_EQ(Owned(winner.client).coin, winner.account.coin);
    EXPECT_EQ(Owned(loser.client).coin, loser.account.coin - met * fee);
    now += 24 * 3600;
    Connect(1, winner, 1);
    Connect(2, loser, 2);
    EXPECT_TRUE(Play(winner, loser));
    EXPECT_TRUE(winner.game->Progress().IsOver()) << "on another day";
}

// Every ball, at any level, on every lane: whatever the hand does.
TEST_F(CheatsTest, AreNotWhatHonestPlayersDo) {
    std::mt19937 random(1);
    Bowler bowler(tables, tuning, 0.1f, 1);
    const auto& balls = tables.GetAllData<EquipmentData>();
    for (int i = 0; i < 150; i++) {
        const EquipmentData& row = balls[std::size_t(i) % balls.size()];
        if (row.equipType != EquipType::Ball) continue;
        EquipItem ball = NewItem(row);
        ball.level += int(random() % unsigned(row.maxLevel - row.baseLevel + 1));
        ball.speed += int(random() % 10);
        ball.volume += int(random() % 10);
        const auto& leagues = tables.GetAllData<EloData>();
        MatchLane lane = LaneOf(tables, leagues[random() % leagues.size()].id, int(random() % 8));
        lane.pins = {.id = tables.Global().initPinId.at(0)};
        const Gesture gesture{bowler.Between(-0.5f, 0.5f), {bowler.Between(-1, 1), bowler.Between(0, 1)}};
        for (int standing = kRack, thrown = 0; thrown < 2 && standing; thrown++) {
            const ThrowToRecord begun =
                bowler.Throw(thrown ? bowler.Aim(ball, lane, standing) : gesture, ball, lane, standing, 9);
            const PlaybackData record = ThrowRecorder(begun).Run();
            const std::string text = engine::ToBase64(GameUtil::PackThrowData(record));
            const char* fault = FindFault(
                {begun.thrown, begun.ballPosition, begun.releaseTime, standing, record.pinStatus, text},
                tables, std::span(&ball, 1), lane);
            EXPECT_FALSE(fault) << fault << ": " << row.name << ", throw " << thrown << " of " << i;
            standing &= ~record.pinStatus;
        }
    }
}

TEST(MostScore, FollowsFromTheTime) {
    for (auto [scoring, rounds, seconds, most] : {std::tuple{Scoring::Frames, 1, 2.0, 0},
                                                  {Scoring::Frames, 1, 3.0, 10},
                                                  {Scoring::Frames, 3, 6.0, 30},
                                                  {Scoring::Frames, 3, 1e12, 90},
                                                  {Scoring::Domino, 3, 6.0, 200},
                                                  {Scoring::Domino, 3, 60.0, 300},
                                                  {Scoring::Strikes, 0, 60.0, 20},
                                                  {Scoring::Strikes, 0, -5.0, 0}})
        EXPECT_EQ(MostScore(scoring, rounds, seconds), most) << int(scoring) << ' ' << seconds;
}

}

}
