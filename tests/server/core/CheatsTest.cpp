// A client of somebody's own that plays to win. Each case is a way that would have paid.
#include "common/lane/ThrowUtil.h"
#include "common/records/LevelRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/ReportRecords.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "server/rules/Clubs.h"
#include "server/rules/Deeds.h"
#include "server/rules/Judge.h"
#include "server/rules/Matches.h"
#include "server/rules/Times.h"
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

    // ---- what somebody can get from accounts of their own, without throwing a ball
    struct Got {
        int rating = 0, cups = 0, clubPoints = 0;
        std::int64_t coins = 0;
    };
    static constexpr std::int64_t kFarmed = 100'000; // that each of them has from elsewhere

    template <class T> void Send(ConnectionId from, const char* action, T data) {
        if constexpr (requires { data.matchUuid; }) data.matchUuid = match;
        servers->match.OnReceived(
            from, engine::WriteJson(
                      RequestWrapper{.action = action, .data = NetMsgHelper::SerializeAndEncrypt(data)}));
    }
    void Wait(double seconds) {
        for (; seconds > 0; seconds--) {
            now++;
            servers->match.Step();
        }
    }
    PlayerId IdOf(const Player& player) { return servers->store.PlayerOf(player.client.token); }
    Player MakeHelper() {
        Player helper = MakePlayer(engine::Concat("helper ", ++made).c_str(), 0);
        Enrich(helper);
        servers->match.OnOpened(2, helper.client.token);
        return helper;
    }
    void Enrich(const Player& player) {
        Visit visit(servers->store, {IdOf(player)});
        visit.Mine<Profile>().matchCount = 10; // which open all
        visit.Mine<Wallet>().coin = kFarmed;
        visit.Save();
    }
    // False: the server doesn't let them.
    bool Meet(const std::function<MatchSearchRequestData(Player&)>& search, Player& helper) {
        match.clear();
        ConnectionId from = 0;
        for (Player* each : {&main, &helper}) {
            servers->match.OnReceived(++from, engine::WriteJson(RequestWrapper{
                                                  .action = "MatchSearch",
                                                  .data = NetMsgHelper::SerializeAndEncrypt(search(*each))}));
        }
        const Match* found = servers->match.Playing(IdOf(main));
        if (found) match = found->plan.id;
        return found;
    }
    // Both say at once that their time is over, or wait until it is.
    void LetPass(int turns, bool untilItsTime) {
        for (; turns > 0; turns--) {
            const Match* playing = servers->match.Playing(IdOf(main));
            if (!playing) return;
            const MatchStep step = playing->Progress().Now();
            const ConnectionId thrower =
                playing->plan.players[std::size_t(step.player)] == IdOf(main) ? 1 : 2;
            Send(3 - thrower, "RemoteRoundEnter",
                 RemoteRoundEnterRequestData{.roundIndex = step.roundIndex, .throwIndex = step.throwIndex});
            Send(thrower, "RoundEnter",
                 RoundEnterRequestData{.roundIndex = step.roundIndex, .throwIndex = step.throwIndex});
            Wait(untilItsTime ? 20 : 4);
            Send(thrower, "ThrowBall",
                 ThrowBallRequestData{
                     .roundIndex = step.roundIndex, .throwIndex = step.throwIndex, .isTimeout = true});
        }
    }
    void Leave(ConnectionId loser) {
        Send(loser, "LeaveMatch", LeaveMatchRequestData{});
        Wait(1);
    }
    void Challenge(Player& helper, ClubId club) {
        Visit visit(servers->store, {IdOf(main)});
        MatchPlan plan = PlanChallenge(visit, visit.me, IdOf(helper));
        plan.club = club;
        match = plan.id;
        servers->store.lobby.arranged[match] = {plan, now};
        for (ConnectionId each : {1, 2})
            Send(each, "FriendChallengeReady", FriendChallengeReadyRequestData{});
    }
    Got Owns() {
        Visit visit(servers->store, {IdOf(main)});
        return {.rating = visit.Mine<Profile>().eloScore,
                .cups = int(CountOf(visit, visit.me, Deed::Cup)),
                .clubPoints = PointsOf(visit, visit.Mine<Membership>().club, SeasonOf(visit)),
                .coins = visit.Mine<Wallet>().coin};
    }

    Player main{{"main"}};
    std::string match, cupRun;
    int made = 0;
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
    EXPECT_GT(met, 1);
    EXPECT_EQ(Owned(winner.client).eloScore, 0);
    EXPECT_EQ(Owned(winner.client).coin, winner.account.coin);
    EXPECT_EQ(Owned(loser.client).coin, loser.account.coin - met * fee);
    now += 24 * 3600;
    servers->match.Step();
    Connect(1, winner, 1);
    Connect(2, loser, 2);
    EXPECT_TRUE(Play(winner, loser));
    EXPECT_TRUE(winner.game->Progress().IsOver()) << "on another day";
}

// In an hour, from a new account for each match.
TEST_F(CheatsTest, GetNoMoreFromEachOtherThanByPlaying) {
    const auto ladder = [](Player&) { return MatchSearchRequestData{}; };
    const auto bet = [](Player&) {
        return MatchSearchRequestData{.matchType = EMatchType::BigWin, .betCoin = kFarmed};
    };
    const auto smallBet = [](Player&) {
        return MatchSearchRequestData{.matchType = EMatchType::BigWin, .betCoin = 5000};
    };
    const auto cup = [this](Player& player) {
        if (&player != &main) { // as far as the other one
            Visit visit(servers->store, {});
            std::string run = JoinCup(visit, IdOf(player), NextCupMatch(visit, IdOf(main), cupRun));
            visit.Save();
            return MatchSearchRequestData{.matchType = EMatchType::Tournament,
                                          .tournamentUuid = std::move(run)};
        }
        const auto entered =
            Ask<TournamentEnterResponse>(player.client, "MatchEnterTournament", TournamentEnterRequest{});
        if (entered.data) cupRun = entered.data->tournamentInfo->uuid;
        return MatchSearchRequestData{.matchType = EMatchType::Tournament, .tournamentUuid = cupRun};
    };
    constexpr int kGoodHour = 15; // victories of somebody who plays without a pause, and well
    const SceneConfigData& hall = *tables.Find<SceneConfigData>(0);
    ClubId club = 0;
    const auto challenge = [&](Player& helper) {
        Visit visit(servers->store, {IdOf(main)});
        if (!club) club = FoundClub(visit, {.name = engine::Concat("Traders ", visit.me)}, visit.me);
        JoinClub(visit, club, IdOf(helper));
        visit.Save();
        Challenge(helper, club);
    };
    const struct {
        const char* name;
        std::function<void(Player& helper)> meet;
        int turns;
        bool untilItsTime;
        Got most;          // as much as a good hour brings; of the coins, a hundredth of what there is
        int losesEach = 0; // one of so many matches
    } ways[] = {
        {"turns let pass", [&](Player& helper) { Meet(ladder, helper); }, 4, false, {.coins = 0}},
        {"turns waited out",
         [&](Player& helper) { Meet(ladder, helper); },
         4,
         true,
         {.rating = kGoodHour * hall.winAdd, .coins = (kGoodHour + 1) * (hall.enterFee + hall.housePrize)}},
        {"win and lose in turn",
         [&](Player& helper) { Meet(ladder, helper); },
         4,
         true,
         {.rating = kGoodHour * hall.winAdd, .coins = (kGoodHour + 1) * (hall.enterFee + hall.housePrize)},
         2},
        {"everything bet", [&](Player& helper) { Meet(bet, helper); }, 4, true, {}},
        {"bets left at once", [&](Player& helper) { Meet(smallBet, helper); }, 0, false, {}},
        {"bets waited out", [&](Player& helper) { Meet(smallBet, helper); }, 4, true, {.coins = 30'000}},
        {"cups left at once", [&](Player& helper) { Meet(cup, helper); }, 0, false, {}},
        {"cups waited out", [&](Player& helper) { Meet(cup, helper); }, 4, true, {.cups = 1, .coins = 7000}},
        {"challenges left at once", challenge, 0, false, {}},
        {"challenges waited out", challenge, 4, true, {.clubPoints = 10}},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.name);
        now += 24 * 3600;
        main = MakePlayer(way.name, 0);
        Enrich(main);
        servers->match.OnOpened(1, main.client.token);
        club = 0;
        const Got before = Owns();
        const double end = now + 3600;
        for (int tries = 0; tries < 29 && now < end; tries++) { // a club has no more members
            Player helper = MakeHelper();
            way.meet(helper);
            LetPass(way.turns, way.untilItsTime);
            Leave(way.losesEach && tries % way.losesEach ? 1 : 2);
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
        main = MakePlayer(engine::Concat("honest ", i).c_str(), 0);
        servers->match.OnOpened(1, main.client.token);
        Player helper = MakeHelper();
        servers->store.lobby.addresses[IdOf(helper)] = "10.0.0.7";
        met += Meet([](Player&) { return MatchSearchRequestData{}; }, helper);
        Send(1, "SyncMatchData", SyncMatchDataRequestData{});
        SignIn(helper.client);
        for (const Player* each : {&main, &helper}) servers->match.StopWaiting(IdOf(*each));
    }
    EXPECT_LT(met, 6);
    now += 3601;
    Wait(1);
    Player other = MakeHelper();
    servers->store.lobby.addresses[IdOf(other)] = "10.0.0.7";
    EXPECT_TRUE(Meet([](Player&) { return MatchSearchRequestData{}; }, other)) << "later";
}

// Who vanishes from them is only known when they end.
TEST_F(CheatsTest, FillFewFirstMatchesAtOnce) {
    int met = 0;
    for (int i = 0; i < 6; i++) {
        main = MakePlayer(engine::Concat("honest ", i).c_str(), 0);
        Player newcomer = MakePlayer(engine::Concat("new ", i).c_str(), 0);
        servers->match.OnOpened(1, main.client.token);
        servers->match.OnOpened(2, newcomer.client.token);
        servers->store.lobby.addresses[IdOf(newcomer)] = "10.0.0.7";
        met += Meet([](Player&) { return MatchSearchRequestData{}; }, newcomer);
        for (const Player* each : {&main, &newcomer}) servers->match.StopWaiting(IdOf(*each));
    }
    EXPECT_EQ(met, 2);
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
            servers->match.Step();
            for (const Frame& frame : std::exchange(sent, {}))
                (frame.connection == 1 ? honest : cheater).game->OnFrame(frame.content);
            honest.game->Step();
            cheater.game->Step();
        }
        return now - begun;
    };
    const double usual = play(0);
    for (const double seconds : {5, 14}) EXPECT_LT(play(seconds), usual + 220) << seconds;
}

TEST_F(CheatsTest, FindNoMineInANewAccount) {
    main = MakePlayer("main", 0);
    const auto video = [&] {
        Ask<EmptyResponse>(main.client, "AdLog",
                           VideoEventRequest{.activity = EVideoActivity::VideoButtonClick,
                                             .channel = EVideoChannel::single_unlock_video});
    };
    const SyncDataResponse before = Owned(main.client);
    int passed = 0;
    for (int level = 0; level < 36; level++) {
        video();
        passed += Ask<PassLevelResponse>(main.client, "UploadCheckpoint",
                                         PassLevelRequest{.levelId = level, .passResult = true})
                      .status == EErrorCode::None;
        Ask<PassLevelResponse>(main.client, "UploadCheckpointDouble",
                               DoubleGetLevelRewardRequest{.levelId = level});
    }
    EXPECT_EQ(passed, 1) << "in the time of one video";
    for (int question = 1; question <= 12; question++)
        Ask<AnswerQuestResponse>(main.client, "AnswerQuest",
                                 AnswerQuestRequest{.questId = question, .answer = 1});
    EXPECT_EQ(Owned(main.client).cash, before.cash + servers->store.tables.Global().questCashReward)
        << "all but one question come after the first matches";
    for (int i = 0; i < 3; i++) {
        now += 15;
        video();
        EXPECT_EQ(Ask<PassLevelResponse>(main.client, "UploadCheckpoint",
                                         PassLevelRequest{.levelId = ++passed - 1, .passResult = true})
                      .status,
                  EErrorCode::None);
    }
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

// Every ball, at any level, on every lane: whatever the hand does.
TEST_F(CheatsTest, AreNotWhatHonestPlayersDo) {
    std::mt19937 random(1);
    Bowler bowler(tables, tuning, 0.1f, Luck(1));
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
        const Gesture gesture{bowler.RandomBetween(-0.5f, 0.5f),
                              {bowler.RandomBetween(-1, 1), bowler.RandomBetween(0, 1)}};
        for (int standing = kRack, thrown = 0; thrown < 2 && standing; thrown++) {
            const ThrowToRecord begun =
                bowler.Throw(thrown ? bowler.Aim(ball, lane, standing) : gesture, ball, lane, standing, 9);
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
