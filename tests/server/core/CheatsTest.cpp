// Whoever has many accounts, or makes new ones, wins nothing by that. Each test is a way that would have
// paid.
#include "common/records/LevelRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/ReportRecords.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Deeds.h"
#include "server/rules/Matches.h"
#include "server/rules/Rows.h"
#include "server/rules/Times.h"
#include "tests/server/PairTest.h"

using namespace testing;

namespace game::server {

namespace {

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
        for (ConnectionId each : {1, 2}) Send(each, "FriendChallengeReady");
    }

    // ---- how they win without a throw

    // How turns pass without a throw: both say that their time is over, or wait until it is.
    enum class Passing { None, AtOnce, InTime };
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
        Send(loser, "LeaveMatch");
        Wait(1);
    }
    // For an hour, against a new account in each match. `losesOften`: every second one.
    void WinWithoutPlaying(const std::function<void(Player& helper)>& meet, Passing passing,
                           bool losesOften) {
        constexpr int kMostHelpers = 29; // a club has no more members
        const double end = now + 3600;
        for (int tries = 0; tries < kMostHelpers && now < end; tries++) {
            Player helper = MakeHelper();
            meet(helper);
            LetFourTurnsPass(passing);
            const bool mainLoses = losesOften && tries % 2 == 1;
            Leave(mainLoses ? 1 : 2);
            servers->match.StopWaiting(IdOf(main));
        }
    }

    Player main{{"main"}};
    std::string cupRun;
    ClubId club = 0;
    int made = 0; // helpers so far
};

TEST_F(CheatsTest, TradeNoVictories) {
    Player winner = MakePlayer("winner", 0), loser = MakePlayer("loser", 0);
    const int fee = RowOf<SceneConfigData>(tables, 0).enterFee;
    const auto leave = [](RequestWrapper& request) {
        if (request.action == "RoundEnter" || request.action == "RemoteRoundEnter")
            request.action = "LeaveMatch";
    };
    int met = 0;
    for (; met < 20; met++) {
        Connect(1, winner, 1);
        Connect(2, loser, 2, Then::Search, leave);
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

TEST_F(CheatsTest, GetNoMoreFromEachOtherThanByPlaying) {
    constexpr int kGoodHour = 15; // victories of somebody who plays without a pause, and well
    const SceneConfigData& hall = RowOf<SceneConfigData>(tables, 0);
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
        Got most; // as much as a good hour brings; of the coins, a hundredth of what there is
        bool losesOften = false;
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
        WinWithoutPlaying(way.meet, way.passing, way.losesOften);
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
        Send(1, "SyncMatchData");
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
        return StatusOf<PassLevelResponse>(main.client, "UploadCheckpoint",
                                           PassLevelRequest{.levelId = level, .passResult = true}) ==
               EErrorCode::None;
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

}

}
