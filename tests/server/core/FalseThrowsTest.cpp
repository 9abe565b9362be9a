// A client of somebody's own tells what it hasn't thrown, or tells it too late.
#include "common/lane/ThrowUtil.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "server/rules/Judge.h"
#include "tests/server/PairTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr int kRack = (1 << kPinCount) - 1;

// What somebody sends in place of an honest throw. Without `record` and `text`, only the count of pins is
// wrong.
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
    {.name = "no record", .text = ""},
    {.name = "an unreadable record", .text = "AAAA"},
    {.name = "no Base64", .text = "!"},
    {.name = "an empty record", .record = [](PlaybackData& record) { record = {}; }},
    {.name = "pins that nothing touched",
     .record =
         [](PlaybackData& record) {
             record.pinMovementData = {};
             FellAll(record);
         }},
    {.name = "pins that stand", .record = TouchAll},
    {.name = "no ball",
     .record =
         [](PlaybackData& record) {
             TouchAll(record);
             record.ballMoveData.clear();
         }},
    {.name = "a ball like a wall", .record = [](PlaybackData& record) { record.ballRadius = 0.5f; }},
    {.name = "a start at the pins",
     .thrown = [](ThrowBallRequestData& data) { data.throwPos.z = 9; },
     .record = [](PlaybackData& record) { record.ballThrowPos.z = 9; }},
    {.name = "a ball like a bullet",
     .thrown = [](ThrowBallRequestData& data) { data.throwParam.velocityZ = 40; },
     .record = [](PlaybackData& record) { record.veloctyZ = 40; }},
    {.name = "another throw than was told",
     .record = [](PlaybackData& record) { record.acceleration += 0.5f; }},
    {.name = "an end when the match is long over",
     .record = [](PlaybackData& record) { record.finishTime = 1e6f; }},
};

void Falsify(RequestWrapper& request, const Cheat& cheat) {
    const std::string text = NetMsgHelper::DecodePayload(request.data).value();
    if (request.action == "ThrowBall" && cheat.thrown) {
        auto data = NetMsgHelper::Deserialize<ThrowBallRequestData>(text).value();
        cheat.thrown(data);
        request.data = NetMsgHelper::SerializeAndEncrypt(data);
    } else if (request.action == "UploadThrowData") {
        auto data = NetMsgHelper::Deserialize<UploadThrowDataRequestData>(text).value();
        const std::string packed = engine::FromBase64(request.extraData.value()).value();
        auto record = GameUtil::UnpackThrowData<PlaybackData>(packed).value();
        if (cheat.record) cheat.record(record);
        data.pinStatus = cheat.record ? record.pinStatus : kRack;
        data.score = GameUtil::GetScore(data.pinStatus);
        request.data = NetMsgHelper::SerializeAndEncrypt(data);
        request.extraData = cheat.text.value_or(engine::ToBase64(GameUtil::PackThrowData(record)));
    }
}

using FalseThrowsTest = PairTest;

TEST_F(FalseThrowsTest, WinNoMatch) {
    constexpr int kRating = 300;
    int number = 0;
    for (const Cheat& cheat : kCheats) {
        SCOPED_TRACE(cheat.name);
        number++;
        Player honest = MakePlayer(engine::Concat("honest", number), kRating),
               cheater = MakePlayer(engine::Concat("cheater", number), kRating);
        Connect(1, honest, 1);
        Connect(2, cheater, 2, Then::Search, [&](RequestWrapper& request) { Falsify(request, cheat); });
        ASSERT_TRUE(Play(honest, cheater));
        EXPECT_GT(Owned(honest.client).eloScore, kRating);
        EXPECT_LT(Owned(cheater.client).eloScore, kRating);
        EXPECT_LT(Owned(cheater.client).coin, cheater.account.coin);
    }
}

// All that it says comes late, as if the line were poor.
TEST_F(FalseThrowsTest, HoldNobodyUp) {
    Player honest = MakePlayer("honest", 300), cheater = MakePlayer("cheater", 300);
    std::deque<std::pair<double, RequestWrapper>> late;
    const auto play = [&](double seconds) {
        Connect(1, honest, 1);
        Connect(2, cheater, 2, Then::Search, [&](RequestWrapper& request) {
            if (seconds == 0 || request.action == "MatchSearch") return;
            late.emplace_back(now + seconds, request);
            request.action = "nothing";
        });
        const double begun = now;
        while (!honest.game->HasGone() && now < begun + 3600) {
            now += 0.1;
            while (!late.empty() && late.front().first <= now) {
                servers->match.OnReceived(2, engine::WriteJson(late.front().second));
                late.pop_front();
            }
            StepBoth(honest, cheater);
        }
        return now - begun;
    };
    const double usual = play(0);
    for (const double seconds : {5, 14}) EXPECT_LT(play(seconds), usual + 220) << seconds;
}

// Every ball, at any level, on every lane: whatever the hand does.
TEST_F(FalseThrowsTest, AreNotWhatHonestPlayersDo) {
    std::mt19937 random(1);
    Bowler bowler(tables, 0.1f, Luck(1));
    const auto& balls = tables.GetAllData<EquipmentData>();
    const auto& leagues = tables.GetAllData<EloData>();
    for (int i = 0; i < 150; i++) {
        const EquipmentData& row = balls[std::size_t(i) % balls.size()];
        if (row.equipType != EquipType::Ball) continue;
        EquipItem ball = NewItem(row);
        ball.level += int(random() % unsigned(row.maxLevel - row.baseLevel + 1));
        ball.speed += int(random() % 10);
        ball.volume += int(random() % 10);
        MatchLane lane = LaneOf(tables, leagues[random() % leagues.size()].id, int(random() % 8));
        lane.pins = {.id = tables.Global().initPinId.at(0)};
        const Gesture anyGesture{bowler.RandomBetween(-0.5f, 0.5f),
                                 {bowler.RandomBetween(-1, 1), bowler.RandomBetween(0, 1)}};
        int standing = kRack;
        for (int thrown = 0; thrown < 2 && standing != 0; thrown++) {
            const Gesture gesture = thrown == 0 ? anyGesture : bowler.Aim(ball, lane, standing);
            const ThrowToRecord begun = bowler.Throw(gesture, ball, lane, standing, 9);
            const PlaybackData record = ThrowRecorder(begun).Run();
            const std::string text = engine::ToBase64(GameUtil::PackThrowData(record));
            const char* fault = FindFault({begun.thrown, begun.ballPosition, begun.releaseTime,
                                           record.finishTime, standing, record.pinStatus, text},
                                          tables, std::span(&ball, 1), lane);
            EXPECT_FALSE(fault) << fault << ": " << row.name << ", throw " << thrown << " of " << i;
            standing &= ~record.pinStatus;
        }
    }
}

}

}
