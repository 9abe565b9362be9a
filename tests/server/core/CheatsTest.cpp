// A client of somebody's own that plays to win. Each case is a way that would have paid.
#include "common/lane/ThrowUtil.h"
#include "common/records/LevelRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/ReportRecords.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Deeds.h"
#include "server/rules/Judge.h"
#include "server/rules/Matches.h"
#include "server/rules/Times.h"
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

// `main` is the account that shall gain something. Helpers are accounts of the same person, or of many. Both
// speak to the match server without a game, over the connections 1 and 2.
class CheatsTest : public PairTest {
protected:
    // What somebody can get from accounts of their own, without throwing a ball.
    struct Got {
        int rating = 0, cups = 0, clubPoints = 0;
        std::int64_t coins = 0;
    };
    static constexpr std::int64_t kFarmed = 100'000;  // coins that each of them has from elsewhere
    static constexpr const char* kFlood = "10.0.0.7"; // the address of many helpers

    using PairTest::IdOf;
    PlayerId IdOf(const Player& player) { return IdOf(player.client); }
    void Wait(double seconds) {
        for (; seconds > 0; seconds--) {
            now++;
            servers->match.Step();
        }
    }

    Player MakeHelper() {
        Player helper = MakePlayer(engine::Concat("helper ", ++made), 0);
        Enrich(helper);
        servers->match.OnOpened(2, helper.client.token);
        return helper;
    }
    void Enrich(const Player& player) {
        Change(player.client, [](Visit& visit) {
            visit.Mine<Profile>().matchCount = 10; // which open all
            visit.Mine<Wallet>().coin = kFarmed;
        });
    }
    Got Owns() {
        Visit visit(servers->store, {IdOf(main)});
        return {.rating = visit.Mine<Profile>().eloScore,
                .cups = int(CountOf(visit, visit.me, Deed::Cup)),
                .clubPoints = PointsOf(visit, visit.Mine<Membership>().club, SeasonOf(visit)),
                .coins = visit.Mine<Wallet>().coin};
    }

    // ---- how they meet

    // Both search. False: the server doesn't let them meet.
    bool Meet(const MatchSearchRequestData& mine, const MatchSearchRequestData& theirs) {
        match.clear();
        Send(1, "MatchSearch", mine);
        Send(2, "MatchSearch", theirs);
        const Match* found = servers->match.Playing(IdOf(main));
        if (found) match = found->plan.id;
        return found;
    }
    void MeetInCup(Player& helper) {
        const auto entered =
            Ask<TournamentEnterResponse>(main.client, "MatchEnterTournament", TournamentEnterRequest{});
        if (entered.data) cupRun = entered.data->tournamentInfo->uuid;
        std::string theirRun;
        Change(helper.client, [&](Visit& visit) { // as far as the other one
            theirRun = JoinCup(visit, visit.me, NextCupMatch(visit, IdOf(main), cupRun));
        });
        Meet({.matchType = EMatchType::Tournament, .tournamentUuid = cupRun},
             {.matchType = EMatchType::Tournament, .tournamentUuid = theirRun});
    }
    void Challenge(Player& helper) { // in a club of their own
        Change(main.client, [&](Visit& visit) {
            if (!club) club = FoundClub(visit, {.name = engine::Concat("Traders ", visit.me)}, visit.me);
            JoinClub(visit, club, IdOf(helper));
        });
        Visit visit(servers->store, {IdOf(main)});
        MatchPlan plan = PlanChallenge(visit, visit.me, IdOf(helper));
        plan.club = club;
        match = plan.id;
        servers->store.lobby.arranged[match] = {plan, now};
        for (ConnectionId each : {1, 2})
            Send(each, "FriendChallengeReady", FriendChallengeReadyRequestData{});
    }

    // ---- how they win without a throw

    enum class Passing {
        None,
        AtOnce,
        InTime
    }; // of turns: both say that their time is over, or wait until it is
    void LetFourTurnsPass(Passing passing) {
        if (passing == Passing::None) return;
        for (int turn = 0; turn < 4; turn++) {
            const Match* playing = servers->match.Playing(IdOf(main));
            if (!playing) return;
            const MatchStep step = playing->Progress().Now();
            const bool isMainsTurn = playing->plan.players[std::size_t(step.player)] == IdOf(main);
            const ConnectionId thrower = isMainsTurn ? 1 : 2, watcher = isMainsTurn ? 2 : 1;
            Send(watcher, "RemoteRoundEnter",
                 RemoteRoundEnterRequestData{.roundIndex = step.roundIndex, .throwIndex = step.throwIndex});
            Send(thrower, "RoundEnter",
                 RoundEnterRequestData{.roundIndex = step.roundIndex, .throwIndex = step.throwIndex});
            Wait(passing == Passing::InTime ? 20 : 4);
            Send(thrower, "ThrowBall",
                 ThrowBallRequestData{
                     .roundIndex = step.roundIndex, .throwIndex = step.throwIndex, .isTimeout = true});
        }
    }
    void Leave(ConnectionId loser) {
        Send(loser, "LeaveMatch", LeaveMatchRequestData{});
        Wait(1);
    }

    Player main{{"main"}};
    std::string cupRun;
    ClubId club = 0;
    int made = 0; // helpers so far
};

TEST_F(CheatsTest, WinNoMatch) {
    constexpr int kRating = 300;
    int number = 0;
    for (const Cheat& cheat : kCheats) {
        SCOPED_TRACE(cheat.name);
        number++;
        Player honest = MakePlayer(engine::Concat("honest", number), kRating),
               cheater = MakePlayer(engine::Concat("cheater", number), kRating);
        Connect(1, honest, 1);
        Connect(2, cheater, 2, true, [&](RequestWrapper& request) { Falsify(request, cheat); });
        ASSERT_TRUE(Play(honest, cheater));
        EXPECT_GT(Owned(honest.client).eloScore, kRating);
        EXPECT_LT(Owned(cheater.client).eloScore, kRating);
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
    EXPECT_GT(met, 1);
    EXPECT_EQ(Owned(winner.client).eloScore, 0);
    EXPECT_EQ(Owned(winner.client).coin, winner.account.coin);
    EXPECT_EQ(Owned(loser.client).coin, loser.account.coin - met * fee);
    now += kDay;
    servers->match.Step();
    Connect(1, winner, 1);
    Connect(2, loser, 2);
    EXPECT_TRUE(Play(winner, loser));
    EXPECT_TRUE(winner.game->Progress().IsOver()) << "on another day";
}

// All that it says comes late, as if the line were poor.
TEST_F(CheatsTest, HoldNobodyUp) {
    Player honest = MakePlayer("honest", 300), cheater = MakePlayer("cheater", 300);
    std::deque<std::pair<double, RequestWrapper>> late;
    const auto play = [&](double seconds) {
        Connect(1, honest, 1);
        Connect(2, cheater, 2, true, [&](RequestWrapper& request) {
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

// In an hour, from a new account for each match.
TEST_F(CheatsTest, GetNoMoreFromEachOtherThanByPlaying) {
    constexpr int kGoodHour = 15; // victories of somebody who plays without a pause, and well
    const SceneConfigData& hall = *tables.Find<SceneConfigData>(0);
    const Got goodHour{.rating = kGoodHour * hall.winAdd,
                       .coins = (kGoodHour + 1) * (hall.enterFee + hall.housePrize)};
    const auto ladder = [this](Player&) { Meet({}, {}); };
    const auto bet = [this](std::int64_t coins) {
        return [this, coins](Player&) {
            const MatchSearchRequestData search{.matchType = EMatchType::BigWin, .betCoin = coins};
            Meet(search, search);
        };
    };
    const auto cup = [this](Player& helper) { MeetInCup(helper); };
    const auto challenge = [this](Player& helper) { Challenge(helper); };
    const struct {
        const char* name;
        std::function<void(Player& helper)> meet;
        Passing passing;
        Got most;                // as much as a good hour brings; of the coins, a hundredth of what there is
        bool losesOften = false; // every second match
    } ways[] = {
        {"turns let pass", ladder, Passing::AtOnce, {}},
        {"turns waited out", ladder, Passing::InTime, goodHour},
        {"win and lose in turn", ladder, Passing::InTime, goodHour, true},
        {"everything bet", bet(kFarmed), Passing::InTime, {}},
        {"bets left at once", bet(5000), Passing::None, {}},
        {"bets waited out", bet(5000), Passing::InTime, {.coins = 30'000}},
        {"cups left at once", cup, Passing::None, {}},
        {"cups waited out", cup, Passing::InTime, {.cups = 1, .coins = 7000}},
        {"challenges left at once", challenge, Passing::None, {}},
        {"challenges waited out", challenge, Passing::InTime, {.clubPoints = 10}},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.name);
        now += kDay;
        main = MakePlayer(way.name, 0);
        Enrich(main);
        servers->match.OnOpened(1, main.client.token);
        club = 0;
        const Got before = Owns();
        const double end = now + 3600;
        for (int tries = 0; tries < 29 && now < end; tries++) { // a club has no more members
            Player helper = MakeHelper();
            way.meet(helper);
            LetFourTurnsPass(way.passing);
            const bool mainLoses = way.losesOften && tries % 2 == 1;
            Leave(mainLoses ? 1 : 2);
            servers->match.StopWaiting(IdOf(main));
        }
        const Got after = Owns();
        EXPECT_LE(after.rating - before.rating, way.most.rating);
        EXPECT_LE(after.cups - before.cups, way.most.cups);
        EXPECT_LE(after.clubPoints - before.clubPoints, way.most.clubPoints);
        EXPECT_LE(after.coins - before.coins, way.most.coins);
    }
}

TEST_F(CheatsTest, KeepNobodyFromOthers) {
    int met = 0;
    for (int i = 0; i < 20; i++) { // new accounts that search, and sign in anew in place of playing
        main = MakePlayer(engine::Concat("honest ", i), 0);
        servers->match.OnOpened(1, main.client.token);
        Player helper = MakeHelper();
        servers->store.lobby.addresses[IdOf(helper)] = kFlood;
        met += Meet({}, {});
        Send(1, "SyncMatchData", SyncMatchDataRequestData{});
        SignIn(helper.client);
        for (const Player* each : {&main, &helper}) servers->match.StopWaiting(IdOf(*each));
    }
    EXPECT_LT(met, 6);
    now += 3601;
    Wait(1);
    Player other = MakeHelper();
    servers->store.lobby.addresses[IdOf(other)] = kFlood;
    EXPECT_TRUE(Meet({}, {})) << "later";
}

// Who vanishes from them is only known when they end.
TEST_F(CheatsTest, FillFewFirstMatchesAtOnce) {
    int met = 0;
    for (int i = 0; i < 6; i++) {
        main = MakePlayer(engine::Concat("honest ", i), 0);
        Player newcomer = MakePlayer(engine::Concat("new ", i), 0);
        servers->match.OnOpened(1, main.client.token);
        servers->match.OnOpened(2, newcomer.client.token);
        servers->store.lobby.addresses[IdOf(newcomer)] = kFlood;
        met += Meet({}, {});
        for (const Player* each : {&main, &newcomer}) servers->match.StopWaiting(IdOf(*each));
    }
    EXPECT_EQ(met, 2);
}

TEST_F(CheatsTest, TakeNoPartnerFromOthers) {
    main = MakePlayer("main", 0);
    Player decoy = MakeHelper(), partner = MakePlayer("partner", 0);
    Enrich(main);
    Enrich(partner);
    servers->match.OnOpened(1, main.client.token);
    servers->match.OnOpened(-1, partner.client.token);
    const auto bet = [&](ConnectionId from, std::int64_t coins) {
        Send(from, "MatchSearch", MatchSearchRequestData{.matchType = EMatchType::BigWin, .betCoin = coins});
    };
    bet(1, kFarmed);
    bet(2, kFarmed / 3);
    servers->match.CallPartnerFor(IdOf(decoy));
    bet(-1, 5000);
    EXPECT_FALSE(servers->match.Playing(IdOf(main)));
    EXPECT_TRUE(servers->match.Playing(IdOf(decoy)));
}

TEST_F(CheatsTest, FindNoMineInANewAccount) {
    main = MakePlayer("main", 0);
    const auto passByVideo = [&](int level) {
        Ask<EmptyResponse>(main.client, "AdLog",
                           VideoEventRequest{.activity = EVideoActivity::VideoButtonClick,
                                             .channel = EVideoChannel::single_unlock_video});
        return Ask<PassLevelResponse>(main.client, "UploadCheckpoint",
                                      PassLevelRequest{.levelId = level, .passResult = true})
                   .status == EErrorCode::None;
    };
    const SyncDataResponse before = Owned(main.client);
    int passed = 0;
    for (int level = 0; level < 36; level++) {
        passed += passByVideo(level);
        Ask<PassLevelResponse>(main.client, "UploadCheckpointDouble",
                               DoubleGetLevelRewardRequest{.levelId = level});
    }
    EXPECT_EQ(passed, 1) << "in the time of one video";
    for (int question = 1; question <= 12; question++)
        Ask<AnswerQuestResponse>(main.client, "AnswerQuest",
                                 AnswerQuestRequest{.questId = question, .answer = 1});
    EXPECT_EQ(Owned(main.client).cash, before.cash + servers->store.tables.Global().questCashReward)
        << "all but one question come after the first matches";
    for (int level : {1, 2, 3}) {
        now += 15;
        EXPECT_TRUE(passByVideo(level)) << level;
    }
}

// Every ball, at any level, on every lane: whatever the hand does.
TEST_F(CheatsTest, AreNotWhatHonestPlayersDo) {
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
