/*
 * Checks the rewards of the season pass by acting as one new player who talks to the server.
 * Points come from wins that are noted directly in a visit, then rewards are asked for by kind and
 * level, and status, coins and the list of taken rewards are compared. Moving the shared clock by
 * a season's length leads to the next season or back. Coins are read after the wins and just
 * before the step under test, so that the difference is what that step paid.
 */
#include "server/rules/SeasonPass.h"
#include "common/records/MailRecords.h"
#include "common/records/PurchaseRecords.h"
#include "common/records/TokenAward.h"
#include "common/tables/GlobalConfigData.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Times.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

// Kinds of rewards
constexpr int kFree = int(TokenAwardType::Free), kPaid = int(TokenAwardType::Buy),
              kChest = int(TokenAwardType::Box);

class SeasonPassTest : public NewPlayerTest {
protected:
    void Win(int matches) { // 100 points each
        Change(client, [&](Visit& visit) { Did(visit, visit.me, Deed::Win, matches); });
    }
    TokenRefreshResponse Pass() {
        return Ask<TokenRefreshResponse>(client, "TokenRefresh", PlayerRequest{}).data.value();
    }
    // Returns status and data together, because many tests expect a refusal.
    Answered<TokenAwardResponse> Take(std::vector<TokenAwardData> awards) {
        return Ask<TokenAwardResponse>(client, "TokenAward", TokenAwardRquest{.awardIds = std::move(awards)});
    }
    // The last chest's id comes from the global table, so the tests follow the configured value.
    TokenAwardData LastChest() { return {kChest, servers->store.tables.Global().tokenAdditionalReward}; }
    double Season() { return double(servers->store.world.seasonLength); }
};

TEST_F(SeasonPassTest, GivesEachRewardOfAFinishedLevelOnce) {
    EXPECT_EQ(Take({{kFree, 1}}).status, EErrorCode::LevelNotEnough);
    // 200 points finish level 1 at most; the third win makes 300, and then the rewards of levels 1
    // and 2 can be taken.
    Win(2); // level 2 isn't finished
    EXPECT_EQ(Pass().tokenInfo->tokenVitality, 200);
    Win(1);
    const std::int64_t coins = Owned(client).coin;
    const auto taken = Take({{kFree, 1}, {kFree, 2}}).data->tokenAwards;
    ASSERT_THAT(taken, SizeIs(2));
    EXPECT_EQ(taken[0].awards.at(0).num, 300);
    EXPECT_EQ(taken[1].awards.at(0).type, ERewardItemType::Fragment);
    // Level 1 pays 300 coins and level 2 fragments, so two rewards in one request add exactly 300
    // coins.
    EXPECT_EQ(Owned(client).coin, coins + 300);
    EXPECT_THAT(Pass().tokenAwards, ElementsAre(TokenAwardData{kFree, 1}, TokenAwardData{kFree, 2}));
    EXPECT_EQ(Take({{kFree, 1}}).status, EErrorCode::RepeatGetReward);
}

TEST_F(SeasonPassTest, GivesNothingElse) {
    Win(3); // two levels
    // With 300 points and no pass, each row breaks one rule: not bought, level not reached, an id
    // of zero or less, an unknown kind, or a chest that isn't due. A paid reward named twice is
    // answered as not bought, not as a repeat.
    const struct {
        std::vector<TokenAwardData> asked;
        EErrorCode answer;
    } refused[] = {
        {{{kPaid, 1}}, EErrorCode::TokenNotBuy},       {{{kPaid, 1}, {kPaid, 1}}, EErrorCode::TokenNotBuy},
        {{{kFree, 3}}, EErrorCode::LevelNotEnough},    {{{kFree, 0}}, EErrorCode::LevelNotEnough},
        {{{kFree, -1}}, EErrorCode::LevelNotEnough},   {{{7, 1}}, EErrorCode::LevelNotEnough},
        {{{kChest, 108}}, EErrorCode::LevelNotEnough}, {{{kChest, 104}}, EErrorCode::LevelNotEnough},
    };
    for (const auto& [asked, answer] : refused) EXPECT_EQ(Take(asked).status, answer) << asked[0].id;
}

TEST_F(SeasonPassTest, GivesAllThatIsAskedForOrNothing) {
    Win(3);
    Change(client, BuySeasonPass);
    const std::int64_t coins = Owned(client).coin;
    // The second entry repeats the first, so the whole request is refused. That the same reward
    // can then be taken for 2,000 coins shows that the refusal didn't mark it as taken.
    EXPECT_EQ(Take({{kPaid, 2}, {kPaid, 2}}).status, EErrorCode::RepeatGetReward);
    EXPECT_EQ(Owned(client).coin, coins);
    EXPECT_EQ(Take({{kPaid, 2}}).status, EErrorCode::None);
    EXPECT_EQ(Owned(client).coin, coins + 2000);
}

TEST_F(SeasonPassTest, EndsWithAChestForAllWhereNobodyCanBuy) {
    // 1,000 wins are 100,000 points, enough for the last chest. It needs no pass here, but the
    // paid rewards still do.
    Win(1000);
    EXPECT_EQ(Take({LastChest()}).status, EErrorCode::None);
    EXPECT_EQ(Take({{kPaid, 1}}).status, EErrorCode::TokenNotBuy);
}

TEST_F(SeasonPassTest, EndsWithAChestForBuyers) {
    trustsOutsideIds = true; // there is a store
    Win(1000);
    EXPECT_EQ(Take({LastChest()}).status, EErrorCode::TokenNotBuy);
    Change(client, BuySeasonPass);
    // The chest and both kinds of reward for all levels go into one request, so a single one that
    // can't be given would refuse them all.
    std::vector<TokenAwardData> all{LastChest()};
    for (const PlacardData& level : servers->store.tables.GetAllData<PlacardData>())
        for (int type : {kFree, kPaid}) all.push_back({type, level.id});
    const auto reply = Take(all);
    ASSERT_EQ(reply.status, EErrorCode::None);
    for (const TokenSingleData& each : reply.data->tokenAwards)
        EXPECT_THAT(each.awards, Not(IsEmpty())) << each.data->awardType << ' ' << each.data->id;
    EXPECT_EQ(Take({LastChest()}).status, EErrorCode::RepeatGetReward);
}

TEST_F(SeasonPassTest, GivesWhatWasNotCollectedAtTheNextSignInAfterTheSeason) {
    Win(3); // two levels
    Change(client, BuySeasonPass);
    // This leaves the free reward of level 2 and both paid ones. Paid level 2 brings the 2,000
    // coins expected below.
    ASSERT_EQ(Take({{kFree, 1}}).status, EErrorCode::None);
    const auto letters = [&] {
        return std::ranges::count(TitlesOfMails(client), "Your rewards of the season pass");
    };
    const std::int64_t coins = Owned(client).coin;
    SignIn(client);
    EXPECT_EQ(Owned(client).coin, coins) << "the season goes on";

    now += Season();
    EXPECT_EQ(SignIn(client).data->coin, coins + 2000);
    EXPECT_EQ(letters(), 1);
    const std::int64_t after = Owned(client).coin;
    SignIn(client);
    EXPECT_EQ(Owned(client).coin, after);
    EXPECT_EQ(letters(), 1);
}

// Also when the server's clock was wrong for a while.
TEST_F(SeasonPassTest, BeginsAnewWithEachSeason) {
    Win(3);
    Change(client, BuySeasonPass);
    ASSERT_EQ(Take({{kPaid, 1}}).status, EErrorCode::None);
    const TokenRefreshResponse before = Pass();
    now += Season();
    const TokenRefreshResponse next = Pass();
    EXPECT_EQ(next.tokenInfo->tokenSeasonId, before.tokenInfo->tokenSeasonId + 1);
    EXPECT_EQ(next.tokenInfo->tokenVitality, 0);
    EXPECT_FALSE(next.tokenBuy);
    EXPECT_THAT(next.tokenAwards, IsEmpty());
    // Back in the old season its 300 points, the pass and the taken reward are still there, so a
    // clock that jumps can't pay twice.
    now -= Season();
    EXPECT_EQ(Pass().tokenInfo->tokenVitality, 300);
    EXPECT_TRUE(Pass().tokenBuy);
    EXPECT_EQ(Take({{kPaid, 1}}).status, EErrorCode::RepeatGetReward);
}

// Two devices don't know of each other's payments.
TEST_F(SeasonPassTest, WhoPaysTwiceHasTheNextOneToo) {
    for (int device = 0; device < 2; device++) Change(client, BuySeasonPass);
    // The first payment covers this season and the second the next one; the third has none.
    for (bool isBought : {true, true, false}) {
        EXPECT_EQ(Pass().tokenBuy, isBought);
        now += Season();
    }
}

}

}
