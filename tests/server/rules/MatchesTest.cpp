#include "server/rules/Matches.h"

#include "common/lane/ThrowUtil.h"
#include "common/records/AchievementRecords.h"
#include "common/records/ProfileRecords.h"
#include "common/records/RewardRecords.h"
#include "server/rules/Belongings.h"
#include "server/rules/MatchResults.h"
#include "server/rules/Rows.h"
#include "server/rules/Times.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class MatchesTest : public ServerTest {
protected:
    MatchesTest() {
        Open();
        for (Client* client : {&one, &other}) SignIn(*client);
        Set(one, &Wallet::coin, 1'000'000);
    }
    PlayerId Me() { return IdOf(one); }
    MatchPlan Enter() { // a match in the first hall of the ladder
        return EnterMatch(servers->store, Me(), {}, IdOf(other), {});
    }
    auto Settle(const MatchPlan& plan, const MatchOutcome& outcome) {
        return SettleMatch(servers->store, plan, outcome, MatchProgress(plan.rounds));
    }
    std::string Match(bool isWon) { // a whole one; returns its id
        const MatchPlan plan = Enter();
        Settle(plan, {.winner = plan.SeatOf(isWon ? Me() : IdOf(other))});
        return plan.id;
    }
    // `card`: -1 for the free one, or the place of a gold one.
    EErrorCode OpenCard(const std::string& match, int card, bool isVideo = false) {
        return StatusOf<OpenCardResponse>(one, "BattleOpenCard", OpenCardRequest{{}, match, card, isVideo});
    }

    Client one{"one"}, other{"other"};
};

TEST_F(MatchesTest, OnlyDefeatsInAHallEaseItsMatches) {
    Set(one, &Profile::eloScore, 5000); // for the second hall
    const auto play = [&](int hall, bool isPartner, bool isPlayedOut, bool isWon) {
        Set(other, &Wallet::coin, 1'000'000);
        const MatchWish wish{.hall = hall}, theirs{.hall = hall, .isPartner = isPartner};
        const MatchPlan plan = EnterMatch(servers->store, Me(), wish, IdOf(other), theirs);
        const int mine = plan.SeatOf(Me());
        MatchOutcome outcome{.winner = isWon ? mine : 1 - mine, .isEarned = isPlayedOut};
        if (!isPlayedOut) outcome.reason[std::size_t(mine)] = EMatchEndReason::PlayerLeave;
        Settle(plan, outcome);
    };
    const auto behindIn = [this](int hall) {
        Visit now(servers->store, {Me()});
        return BehindPartners(now, Me(), hall);
    };
    const struct {
        const char* name;
        int hall;
        bool isPartner, isPlayedOut, isWon;
        int behind;
    } matches[] = {
        {"lost", 0, true, true, false, 1},
        {"lost again", 0, true, true, false, 2},
        {"left", 0, true, false, false, 2},
        {"lost to people", 0, false, true, false, 2},
        {"won from people", 0, false, true, true, 2},
        {"lost", 0, true, true, false, 3},
        {"lost", 0, true, true, false, 4},
        {"lost", 0, true, true, false, 5},
        {"won", 0, true, true, true, 1},
        {"won again", 0, true, true, true, 0},
        {"lost", 0, true, true, false, 1},
        {"lost in a dearer hall", 1, true, true, false, 1},
        {"lost there again", 1, true, true, false, 2},
        {"back in the cheap one", 0, true, true, false, 3},
    };
    for (const auto& [name, hall, isPartner, isPlayedOut, isWon, behind] : matches) {
        play(hall, isPartner, isPlayedOut, isWon);
        EXPECT_EQ(behindIn(hall), behind) << name;
    }
    EXPECT_EQ(behindIn(1), 0) << "what was lost in the cheap one eases nothing there";
}

// ---- cards of who has won

TEST_F(MatchesTest, CardsAreThoseOfTheLastMatchAndItsWinner) {
    const std::string first = Match(true), last = Match(true);
    EXPECT_EQ(OpenCard(first, -1), EErrorCode::OpenCardCntNone);
    EXPECT_EQ(OpenCard(last, -1), EErrorCode::None);
    EXPECT_EQ(OpenCard(Match(false), -1), EErrorCode::OpenCardCntNone);
}

TEST_F(MatchesTest, TheFirstVictoryOpensAGoldCard) {
    const auto coins = [&] { return Owned(one).coin; };
    Match(false);
    const std::string match = Match(true);
    for (const bool isFree : {true, false}) { // the second one has its price
        const auto before = coins();
        const auto opened =
            Ask<OpenCardResponse>(one, "BattleOpenCard", OpenCardRequest{{}, match, isFree ? 0 : 1, false});
        ASSERT_EQ(opened.status, EErrorCode::None);
        const RewardItem& reward = *opened.data->rewardItem;
        EXPECT_EQ(coins() - (reward.type == ERewardItemType::Coin ? reward.num : 0) == before, isFree);
    }
    const std::string next = Match(true);
    Set(one, &Wallet::coin, 0);
    EXPECT_EQ(OpenCard(next, 0), EErrorCode::CoinNotEnough);
}

TEST_F(MatchesTest, ADayBringsSoManyFreeCards) {
    constexpr int kFree = 10, kVideos = 20, kInSecondRow = 4;
    for (int i = 0; i < kFree; i++) ASSERT_EQ(OpenCard(Match(true), -1), EErrorCode::None);
    const std::string match = Match(true);
    EXPECT_EQ(OpenCard(match, -1), EErrorCode::FreeCardCountOver);
    EXPECT_EQ(OpenCard(match, 0), EErrorCode::None) << "paid for";

    for (int i = 0; i < kVideos; i += kInSecondRow) {
        const std::string next = Match(true);
        for (int card = 0; card < kInSecondRow; card++)
            ASSERT_EQ(OpenCard(next, card, true), EErrorCode::None);
    }
    EXPECT_EQ(OpenCard(Match(true), 0, true), EErrorCode::FreeCardCountOver);

    now += kDay;
    const std::string next = Match(true);
    for (int card : {-1, 0}) EXPECT_EQ(OpenCard(next, card, card == 0), EErrorCode::None);
}

TEST_F(MatchesTest, ADayBringsSoManyOffersOfCash) {
    constexpr int kMost = 10;
    for (int day = 0; day < 2; day++, now += kDay) {
        int offers = 0;
        for (int matches = 0; matches < 8 * kMost; matches++) {
            Match(true);
            const auto offer =
                Ask<TriggerLuckyRewardResponse>(one, "UserTriggerLuckyReward", PlayerRequest{});
            offers += offer.data->cash > 0;
        }
        EXPECT_EQ(offers, kMost);
    }
}

TEST_F(MatchesTest, ACardIsFreeOnTheDayOnWhichItWasWon) {
    constexpr int kFree = 10;
    const auto win = [this](int times) {
        for (int i = 0; i < times; i++) ASSERT_EQ(OpenCard(Match(true), -1), EErrorCode::None);
    };
    const auto letters = [this] { return std::ranges::count(TitlesOfMails(one), "Your card is open"); };
    const auto isOneLeftTomorrow = [&] {
        const auto before = letters();
        now += kDay;
        SignIn(one);
        return letters() > before;
    };
    win(kFree - 1);
    Match(true);
    EXPECT_TRUE(isOneLeftTomorrow());
    win(kFree);
    Match(true);
    EXPECT_FALSE(isOneLeftTomorrow()) << "the eleventh has none";
    win(kFree);

    now += kDay;
    const std::string match = Match(true);
    now += kDay;
    EXPECT_EQ(OpenCard(match, -1), EErrorCode::None);
    win(kFree);
}

TEST_F(MatchesTest, FreeCardsThatWereLeftClosedAreOpenedAtTheNextSignIn) {
    const auto brings = [this] {
        const std::string before = engine::WriteJson(Owned(one));
        SignIn(one);
        return engine::WriteJson(Owned(one)) != before;
    };
    const std::string match = Match(true);
    EXPECT_TRUE(brings());
    const auto mails = MailsOf(one);
    EXPECT_EQ(mails.back().title, "Your card is open");
    EXPECT_THAT(mails.back().reward, Not(IsEmpty())) << "what was on it";
    EXPECT_FALSE(mails.back().CanGetReward()) << "once";
    EXPECT_EQ(OpenCard(match, -1), EErrorCode::OpenCardCntNone);
    EXPECT_FALSE(brings()) << "once";
    OpenCard(Match(true), -1);
    EXPECT_FALSE(brings()) << "of what has its price";
    Match(false);
    EXPECT_FALSE(brings());
}

// A friend's challenge comes at any time.
TEST_F(MatchesTest, FreeCardsThatWereLeftClosedAreOpenedBeforeAnotherMatchCounts) {
    constexpr int kBlueAndGold = 2; // the first victory brings both
    const std::string won = Match(true);
    const MatchPlan plan = Enter();
    const std::string before = engine::WriteJson(Owned(one));
    const int mine = plan.SeatOf(Me());
    EXPECT_EQ(Settle(plan, {.winner = mine})[std::size_t(mine)].soloFreeAwardCount, 1);
    EXPECT_NE(engine::WriteJson(Owned(one)), before);
    const auto mails = MailsOf(one);
    EXPECT_EQ(mails.back().title, "Your card is open");
    EXPECT_THAT(mails.back().reward, SizeIs(kBlueAndGold));
    EXPECT_EQ(OpenCard(won, -1), EErrorCode::OpenCardCntNone);
}

// ---- what a match leaves

// By throws, of which the last frame can have three.
TEST_F(MatchesTest, EachStrikeAndSpareCounts) {
    constexpr int kStrikes = 1, kSpares = 4; // achievements
    const struct {
        std::vector<int> throws;
        int strikes, spares;
    } cases[] = {{{10, 10, 10, 10, 10}, 5, 0},
                 {{10, 9, 0, 10, 7, 2}, 2, 0},
                 {{7, 3, 0, 10, 10, 7, 3}, 1, 3},
                 {{0, 9, 8, 1, 7, 3, 5}, 0, 1},
                 {{0, 9, 8, 1, 7, 3, 10}, 1, 1}};
    int strikes = 0, spares = 0;
    for (const auto& [throws, newStrikes, newSpares] : cases) {
        SCOPED_TRACE(PrintToString(throws));
        const MatchPlan plan = Enter();
        MatchProgress progress(plan.rounds);
        for (auto next = throws.begin(); !progress.IsOver();) {
            int fallen = 0;
            if (progress.Now().player == plan.SeatOf(Me()))
                for (int left = *next++, pin = 0; left > 0; pin++)
                    if (GameUtil::IsBitMasked(progress.StandingPins(), pin)) {
                        fallen |= GameUtil::PinBit(pin);
                        left--;
                    }
            progress.Score(fallen);
        }
        SettleMatch(servers->store, plan, {.winner = plan.SeatOf(Me())}, progress);
        strikes += newStrikes;
        spares += newSpares;
        const auto career = Ask<CareerData>(one, "UserCareerInfo", RequestPlayer{}).data.value();
        EXPECT_EQ(career.totalStrike, strikes);
        EXPECT_EQ(career.totalSpare, spares);
        const auto achievements =
            Ask<AchievementInfoResponse>(one, "AchievementList", RequestPlayer{}).data->achievementList;
        EXPECT_EQ(NeedBy(achievements, kStrikes, &AchievementItem::id).current, strikes);
        EXPECT_EQ(NeedBy(achievements, kSpares, &AchievementItem::id).current, spares);
    }
}

TEST_F(MatchesTest, OnlyWhoWasGoneTooLongReadsThat) {
    const auto lettersAfter = [&](EMatchEndReason reason) { // a match that was lost without a line
        const MatchPlan plan = Enter();
        const auto seat = std::size_t(plan.SeatOf(Me()));
        MatchOutcome outcome{.winner = int(1 - seat)};
        outcome.reason[seat] = reason;
        outcome.isAway[seat] = true;
        Settle(plan, outcome);
        return std::ranges::count_if(TitlesOfMails(one),
                                     [](const std::string& title) { return title.ends_with("is lost"); });
    };
    EXPECT_EQ(lettersAfter(EMatchEndReason::None), 0) << "it was played to its end";
    EXPECT_EQ(lettersAfter(EMatchEndReason::PlayerDisconnected), 1);
}

TEST_F(MatchesTest, AFeeIsSpentWhenItIsLost) {
    const auto spent = [&] { return Ask<CareerData>(one, "UserCareerInfo", RequestPlayer{}).data->coinCost; };
    const std::int64_t before = spent();
    Match(true);
    EXPECT_EQ(spent(), before);
    Match(false);
    EXPECT_EQ(spent(), before + RowOf<SceneConfigData>(servers->store.tables, 0).enterFee);
}

TEST_F(MatchesTest, WhatIsCalledOffCostsNothing) {
    const std::int64_t mine = Owned(one).coin, theirs = Owned(other).coin;
    const MatchPlan plan = Enter();
    EXPECT_LT(Owned(one).coin, mine);
    CallOff(servers->store, plan);
    EXPECT_EQ(Owned(one).coin, mine);
    EXPECT_EQ(Owned(other).coin, theirs);
}

TEST_F(MatchesTest, BetsWithPeopleCostSoMuchADay) {
    const PlayerId opponent = IdOf(other);
    const auto bet = [this](PlayerId player) {
        return WishOf(servers->store, player, {.matchType = EMatchType::BigWin, .betCoin = 5000});
    };
    for (int day = 0; day < 2; day++, now += kDay) {
        ASSERT_TRUE(bet(opponent).Suits(bet(Me())));
        const MatchPlan plan = EnterMatch(servers->store, Me(), bet(Me()), opponent, bet(opponent));
        Settle(plan, {.winner = plan.SeatOf(opponent)});
        EXPECT_FALSE(bet(opponent).Suits(bet(Me())));
    }
}

// However late somebody asks for it again, and though nothing is left of it in the database.
TEST_F(MatchesTest, PaysOnceAndLeavesNothing) {
    const auto before = servers->store.database.Number("SELECT count(*) FROM granted");
    for (const bool isOver : {true, false}) {
        const MatchPlan plan = Enter();
        const auto settle = [&] { Settle(plan, {.winner = plan.SeatOf(Me())}); };
        if (isOver)
            settle();
        else
            CallOff(servers->store, plan);
        now += 100 * kDay;
        Open();
        for (Client* client : {&one, &other}) SignIn(*client);
        const std::int64_t mine = Owned(one).coin, theirs = Owned(other).coin;
        settle();
        CallOff(servers->store, plan);
        EXPECT_EQ(Owned(one).coin, mine);
        EXPECT_EQ(Owned(other).coin, theirs);
    }
    EXPECT_EQ(servers->store.database.Number("SELECT count(*) FROM granted"), before);
    EXPECT_EQ(servers->store.database.Number("SELECT count(*) FROM match"), 0);
}

TEST_F(MatchesTest, ALossEndsARunOfWins) {
    for (bool isWon : {true, true, false, true}) Match(isWon);
    const auto bestRun = [&] {
        return Ask<CareerData>(one, "UserCareerInfo", RequestPlayer{}).data->matchWinRecord;
    };
    EXPECT_EQ(bestRun(), 2);
    for (int i = 0; i < 2; i++) Match(true);
    EXPECT_EQ(bestRun(), 3);
}

}

}
