// Cups are runs of matches, in which one defeat is the end. Bets are matches for coins that the players
// choose.
#include "server/rules/Cups.h"
#include "common/records/PurchaseRecords.h"
#include "server/rules/Bets.h"
#include "server/rules/Deeds.h"
#include "server/rules/MatchResults.h"
#include "server/rules/Matches.h"
#include "server/rules/Rows.h"
#include "server/rules/Times.h"
#include "tests/server/PairTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr int kBetsOpen = 6; // after so many matches
constexpr int kBestCup = 3;

class CupsTest : public PairTest {
protected:
    TournamentInfo Info(Player& player) {
        return Ask<TournamentInfo>(player.client, "MatchGetTournamentInfo", RequestPlayer{}).data.value();
    }
    Answered<TournamentEnterResponse> Enter(Player& player, bool expectsFree = false) {
        return Ask<TournamentEnterResponse>(player.client, "MatchEnterTournament",
                                            TournamentEnterRequest{.expectsFree = expectsFree});
    }
    // Undoes a defeat, for a video. `run`: the id of the run through a cup.
    EErrorCode Save(Player& player, const std::string& run) {
        RestoreTournamentProgressRequest request;
        request.tournamentUuid = run;
        return StatusOf<RestoreTournamentProgressResponse>(player.client, "MatchResetLastTournament",
                                                           request);
    }
    // Ends the next match of the player's run. Returns what that brings.
    std::vector<RewardItem> Settle(const Player& player, bool hasWon) {
        std::vector<RewardItem> won;
        Change(player.client, [&](Visit& visit) { won = SettleCupMatch(visit, hasWon); });
        return won;
    }

    const TournamentConfigData& cup = RowOf<TournamentConfigData>(tables, 1);
    Player one = MakePlayer("one", 0);
};

TEST_F(CupsTest, AreFreeOnceADayAndThenPaidFor) {
    const std::int64_t coins = Owned(one.client).coin;
    EXPECT_TRUE(Info(one).enterFree);
    EXPECT_EQ(Enter(one).data->tournamentInfo->stage, EStage::NotStart);
    EXPECT_EQ(Enter(one).data->coin, coins) << "who is in already doesn't pay";
    Settle(one, false);
    EXPECT_EQ(Info(one).stage, EStage::NotEnter) << "the next run may begin";
    EXPECT_FALSE(Info(one).enterFree);
    EXPECT_EQ(Info(one).freeEnterRemainTime, ClockDayLeft(std::int64_t(now)));
    EXPECT_EQ(Enter(one).data->coin, coins - cup.entryFee);
    Settle(one, false);
    EXPECT_EQ(Enter(one).status, EErrorCode::CoinNotEnough) << "a beginner has the coins for one";
    now += kDay;
    EXPECT_TRUE(Info(one).enterFree);
}

TEST_F(CupsTest, TakeNothingFromWhoExpectsAFreeRun) {
    const std::int64_t coins = Owned(one.client).coin;
    for (const bool isFree : {true, false}) {
        EXPECT_EQ(Enter(one, true).status, isFree ? EErrorCode::None : EErrorCode::GetBonusRewardError);
        EXPECT_EQ(Owned(one.client).coin, coins);
        Settle(one, false);
    }
}

TEST_F(CupsTest, AreOverWhenAnUpdateHasNoneLikeThem) {
    Enter(one);
    servers->store.database.Run(
        "UPDATE state SET record = json_set(record, '$.cup', 99) WHERE topic = 'cup'");
    Open();
    EXPECT_EQ(Info(one).stage, EStage::NotEnter);
    EXPECT_EQ(Enter(one).data->tournamentInfo->id, cup.id);
}

TEST_F(CupsTest, BringPrizesForEachStageAndCanBeSavedOnce) {
    const std::string run = Enter(one).data->tournamentInfo->uuid;
    EXPECT_EQ(Save(one, run), EErrorCode::TournamentNotExist) << "nothing is lost";
    for (int stage = 0; stage < 3; stage++)
        EXPECT_EQ(Settle(one, true).at(0).num, cup.winCurrencyNum.at(std::size_t(stage)));
    EXPECT_TRUE(Info(one).canWatchAd);
    EXPECT_THAT(Settle(one, false), IsEmpty());
    EXPECT_EQ(Save(one, "another"), EErrorCode::TournamentNotExist);
    EXPECT_EQ(Save(one, run), EErrorCode::None);
    EXPECT_EQ(Info(one).stage, EStage::Third);
    EXPECT_FALSE(Info(one).canWatchAd);
    EXPECT_EQ(Settle(one, true).at(0).num, cup.winCurrencyNum.at(3));
    EXPECT_THAT(Settle(one, true), IsEmpty()) << "the run is over";
    EXPECT_EQ(Info(one).stage, EStage::NotEnter);
    Visit visit(servers->store, {IdOf(one.client)});
    EXPECT_EQ(CountOf(visit, visit.me, Deed::Cup), 1);

    Enter(one);
    Settle(one, false);
    EXPECT_EQ(Save(one, run), EErrorCode::TournamentNotExist);
}

TEST_F(CupsTest, KeepTheirPromiseUntilTheyHaveBroughtEnoughForADay) {
    constexpr int kMostCups = 20, kEnough = 1000, kCash = 1000;
    const TournamentConfigData& best = RowOf<TournamentConfigData>(tables, kBestCup);
    Set(one.client, &Profile::eloScore, RowOf<EloData>(tables, best.eloId).scoreMin);
    for (int day = 0; day < 2; day++, now += kDay) {
        std::int64_t gained = 0;
        int cups = 0;
        for (; cups < kMostCups; cups++) {
            Change(one.client, [](Visit& visit) { visit.Mine<Wallet>() = {.coin = 10'000, .cash = kCash}; });
            const bool isDayOver = Info(one).isDayOver;
            const EErrorCode status = Enter(one).status;
            EXPECT_EQ(isDayOver, status == EErrorCode::PlayCountLimited);
            if (isDayOver) break;
            ASSERT_EQ(status, EErrorCode::None);
            for (int won : best.winCurrencyNum) EXPECT_EQ(Settle(one, true).at(0).num, won);
            gained += Owned(one.client).cash - kCash;
        }
        EXPECT_THAT(cups, AllOf(Gt(2), Lt(5))) << "twice what one holds, and the fees";
        EXPECT_THAT(gained, AllOf(Ge(kEnough), Lt(2 * kEnough)));
    }
}

TEST_F(CupsTest, ASavedFirstMatchIsPlayedAgainAndASecondLossIsTheEnd) {
    const std::string run = Enter(one).data->tournamentInfo->uuid;
    Settle(one, false);
    EXPECT_EQ(Save(one, run), EErrorCode::None);
    EXPECT_EQ(Info(one).stage, EStage::NotStart);
    Settle(one, false);
    EXPECT_EQ(Save(one, run), EErrorCode::TourWatchAdRepeat);
}

TEST_F(CupsTest, ArePlayedByThoseWhoHaveComeAsFar) {
    Player other = MakePlayer("other", 0);
    const auto search = [&](Player& player, const std::string& run) {
        player.game->Search({.matchType = EMatchType::Tournament, .tournamentUuid = run});
        return sent.back().content.status;
    };
    Connect(1, one, 1, Then::Wait);
    Connect(2, other, 2, Then::Wait);
    EXPECT_EQ(search(one, ""), EErrorCode::TournamentNotExist);
    const std::string mine = Enter(one).data->tournamentInfo->uuid;
    const std::string theirs = Enter(other).data->tournamentInfo->uuid;
    EXPECT_EQ(search(one, theirs), EErrorCode::TournamentNotExist);
    Settle(one, true);
    EXPECT_EQ(search(one, mine), EErrorCode::MatchSearching);
    EXPECT_EQ(search(other, theirs), EErrorCode::MatchSearching) << "one match behind";
    Settle(other, true);
    EXPECT_EQ(search(other, theirs), EErrorCode::None);
    ASSERT_TRUE(Play(one, other));
    EXPECT_EQ(one.game->Progress().Scores(0).totalRound(), cup.round);

    const bool hasOneWon = Info(one).stage == EStage::Second;
    Player &winner = hasOneWon ? one : other, &loser = hasOneWon ? other : one;
    const auto result = [&](Player& player) {
        Visit visit(servers->store, {IdOf(player.client)});
        return ResultOf(visit, player.game->MatchId()).value();
    };
    const auto won = result(winner), lost = result(loser);
    EXPECT_TRUE(won.win);
    EXPECT_EQ(won.tourRewardList->at(0).num, cup.winCurrencyNum.at(1));
    EXPECT_THAT(*lost.tourRewardList, IsEmpty());
    EXPECT_EQ(Info(loser).stage, EStage::NotEnter);
}

TEST_F(CupsTest, SparringPartnersJoinWhoeverIsAlone) {
    SparringHall hall(WorkAtOnce);
    Open(1, &hall);
    Connect(1, one, 1, Then::Wait);
    const std::string run = Enter(one).data->tournamentInfo->uuid;
    Settle(one, true);
    one.game->Search({.matchType = EMatchType::Tournament, .tournamentUuid = run});
    for (int i = 0; i < 80 && one.game->MatchId().empty(); i++) StepWithHall(hall, one);
    ASSERT_NE(one.game->MatchId(), "");
    for (int i = 0; i < 20'000 && !one.game->HasGone(); i++) StepWithHall(hall, one);
    EXPECT_TRUE(one.game->Progress().IsOver());
}

TEST_F(CupsTest, SparringPartnersLoseSoMuchADay) {
    constexpr std::int64_t kRich = 1'000'000;
    Player partner = MakePlayer("partner", 0);
    const PlayerId me = IdOf(one.client), other = IdOf(partner.client);
    const auto win = [&](std::int64_t amount) {
        Visit visit(servers->store, {me});
        const MatchWish mine{.type = EMatchType::BigWin, .bet = amount},
            theirs{.type = EMatchType::BigWin, .bet = BetOfPartner(visit, me, amount), .isPartner = true};
        EXPECT_TRUE(mine.Suits(theirs) && theirs.Suits(mine));
        const MatchPlan plan = EnterMatch(servers->store, me, mine, other, theirs);
        SettleMatch(servers->store, plan, {.winner = plan.SeatOf(me)}, MatchProgress(plan.rounds));
        return plan.fee;
    };
    const auto taken = [&] {
        Visit visit(servers->store, {me});
        return TakenFromPartners(visit, me);
    };
    const int fee = RowOf<MatchConfigData>(tables, 0).enterFee;
    EXPECT_EQ(win(fee), fee);
    const std::int64_t most = win(kRich);
    EXPECT_THAT(most, AllOf(Gt(fee), Lt(kRich / 10))) << "far less than the bet";
    EXPECT_EQ(taken(), 1);
    EXPECT_EQ(win(kRich), fee) << "less can't be bet";
    now += kDay;
    EXPECT_EQ(taken(), 0);
    EXPECT_EQ(win(kRich), most + fee);
}

TEST_F(CupsTest, AnEntryThatIsPaidForCountsNowOrLater) {
    OpenWithStore();
    const auto buy = [&](const char* order) {
        const PurchaseVerifyRequest paid{
            .identifierId = "lanecrest.cup.entry",
            .receipt = engine::WriteJson(PurchaseData{order, "game", "lanecrest.cup.entry"}),
            .transactionId = order,
            .type = PurchaseType::Tournament};
        return Ask<PurchaseVerifyResponse>(one.client, "ShopOrderVerify", paid).data->tournamentInfo.value();
    };
    EXPECT_EQ(buy("first").stage, EStage::NotStart);
    EXPECT_EQ(Info(one).id, kBestCup);
    buy("second");
    Settle(one, false);
    const std::int64_t coins = Owned(one.client).coin;
    for (int free = 0; free < 2; free++) { // the day's own, and the one that was bought
        EXPECT_TRUE(Info(one).enterFree);
        EXPECT_EQ(Enter(one).data->coin, coins);
        Settle(one, false);
    }
    EXPECT_FALSE(Info(one).enterFree);
}

TEST_F(CupsTest, WithoutAStoreTheBestCupIsFreeEachDayAndCostsCashAfterwards) {
    constexpr int kRatingForIt = 2300, kFee = 120, kLeft = 10;
    Set(one.client, &Profile::eloScore, kRatingForIt);
    Set(one.client, &Wallet::cash, kFee + kLeft);
    for (int day = 0; day < 3; day++, now += kDay) {
        EXPECT_EQ(Info(one).id, kBestCup);
        EXPECT_EQ(Enter(one).status, EErrorCode::None);
        Settle(one, false);
        EXPECT_FALSE(Info(one).enterFree);
    }
    Enter(one); // the next day's
    Settle(one, false);
    EXPECT_EQ(Enter(one).data->cash, kLeft);
    Settle(one, false);
    EXPECT_EQ(Enter(one).status, EErrorCode::CashNotEnough);
}

TEST_F(CupsTest, BetsAreHeldUntilTheWinnerTakesBoth) {
    constexpr std::int64_t kBet = 2000;
    Player other = MakePlayer("other", 0);
    const std::int64_t coins = Owned(one.client).coin;
    Connect(1, one, 1, Then::Wait);
    Connect(2, other, 2, Then::Wait);
    const auto bet = [&](Player& player, std::int64_t amount) {
        player.game->Search({.matchType = EMatchType::BigWin, .betCoin = amount});
        return sent.back().content.status;
    };
    EXPECT_EQ(bet(one, 1000), EErrorCode::ItemLocked);
    for (const Player* player : {&one, &other}) Set(player->client, &Profile::matchCount, kBetsOpen);
    EXPECT_EQ(bet(one, -1000), EErrorCode::MatchFailed);
    EXPECT_EQ(bet(one, coins + 1), EErrorCode::CoinNotEnough);
    EXPECT_EQ(bet(one, coins), EErrorCode::MatchSearching);
    EXPECT_EQ(bet(other, coins / 3), EErrorCode::MatchSearching) << "too little against that";
    EXPECT_EQ(bet(other, kBet), EErrorCode::None) << "the lower bet holds for both";
    EXPECT_EQ(Owned(one.client).coin, coins - kBet);
    EXPECT_EQ(Owned(other.client).coin, coins - kBet);
    ASSERT_TRUE(Play(one, other));
    const bool hasOneWon = Owned(one.client).coin > coins;
    Player &winner = hasOneWon ? one : other, &loser = hasOneWon ? other : one;
    EXPECT_EQ(Owned(winner.client).coin, coins + kBet);
    EXPECT_EQ(Owned(loser.client).coin, coins - kBet);
    EXPECT_EQ(SignIn(winner.client).data->bigWinTotalReward, kBet);
}

}

}
