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

constexpr int kFree = int(TokenAwardType::Free), kPaid = int(TokenAwardType::Buy),
              kChest = int(TokenAwardType::Box);

class SeasonPassTest : public ServerTest {
protected:
    void SetUp() override {
        Open();
        SignIn(client);
    }
    void Change(const std::function<void(Visit&)>& change) {
        Visit visit(servers->store, {servers->store.PlayerOf(client.token), client.token, "", 0});
        change(visit);
        visit.Save();
    }
    void Win(int matches) {
        Change([&](Visit& visit) { Did(visit, visit.me, Deed::Win, matches); });
    }
    TokenRefreshResponse Pass() {
        return Ask<TokenRefreshResponse>(client, "TokenRefresh", PlayerRequest{}).data.value();
    }
    ServerMsg<TokenAwardResponse> Take(std::vector<TokenAwardData> awards) {
        return Ask<TokenAwardResponse>(client, "TokenAward", TokenAwardRquest{.awardIds = std::move(awards)});
    }

    Client client{"device"};
};

TEST_F(SeasonPassTest, GivesEachRewardOfAFinishedLevelOnce) {
    EXPECT_EQ(Take({{kFree, 1}}).status, EErrorCode::LevelNotEnough);
    Win(2); // level 2 isn't finished
    EXPECT_EQ(Pass().tokenInfo->tokenVitality, 200);
    Win(1);
    const std::int64_t coins = Owned(client).coin;
    const auto reply = Take({{kFree, 1}, {kFree, 2}});
    ASSERT_THAT(reply.data.value().tokenAwards, SizeIs(2));
    EXPECT_EQ(reply.data->tokenAwards[0].awards.at(0).num, 300);
    EXPECT_EQ(reply.data->tokenAwards[1].awards.at(0).type, ERewardItemType::Fragment);
    EXPECT_EQ(Owned(client).coin, coins + 300);
    EXPECT_THAT(Pass().tokenAwards, ElementsAre(TokenAwardData{kFree, 1}, TokenAwardData{kFree, 2}));

    const struct {
        std::vector<TokenAwardData> asked;
        EErrorCode answer;
    } refused[] = {
        {{{kFree, 1}}, EErrorCode::RepeatGetReward},         {{{kPaid, 1}}, EErrorCode::TokenNotBuy},
        {{{kFree, 3}}, EErrorCode::LevelNotEnough},          {{{kFree, 0}}, EErrorCode::LevelNotEnough},
        {{{kFree, -1}}, EErrorCode::LevelNotEnough},         {{{7, 1}}, EErrorCode::LevelNotEnough},
        {{{kChest, 108}}, EErrorCode::LevelNotEnough},       {{{kChest, 104}}, EErrorCode::LevelNotEnough},
        {{{kPaid, 1}, {kPaid, 1}}, EErrorCode::TokenNotBuy},
    };
    for (const auto& [asked, answer] : refused) EXPECT_EQ(Take(asked).status, answer) << asked[0].id;
    Change(BuySeasonPass);
    EXPECT_EQ(Take({{kPaid, 2}, {kPaid, 2}}).status, EErrorCode::RepeatGetReward); // all or none
    EXPECT_EQ(Owned(client).coin, coins + 300);
    EXPECT_EQ(Take({{kPaid, 2}}).status, EErrorCode::None);
    EXPECT_EQ(Owned(client).coin, coins + 2300);
}

TEST_F(SeasonPassTest, EndsWithAChestForBuyersOrForAllWhereNobodyCanBuy) {
    const TokenAwardData last{kChest, servers->store.tables.Global().tokenAdditionalReward};
    Win(1000);
    EXPECT_EQ(Take({last}).status, EErrorCode::None);
    EXPECT_EQ(Take({{kPaid, 1}}).status, EErrorCode::TokenNotBuy);

    trustsOutsideIds = true;
    client = {"another"};
    SignIn(client);
    Win(1000);
    const TokenAwardData chest{kChest, servers->store.tables.Global().tokenAdditionalReward};
    EXPECT_EQ(Take({chest}).status, EErrorCode::TokenNotBuy);
    Change(BuySeasonPass);
    std::vector<TokenAwardData> all{chest};
    for (const PlacardData& level : servers->store.tables.GetAllData<PlacardData>())
        for (int type : {kFree, kPaid}) all.push_back({type, level.id});
    const auto reply = Take(all);
    ASSERT_EQ(reply.status, EErrorCode::None);
    for (const TokenSingleData& each : reply.data->tokenAwards)
        EXPECT_THAT(each.awards, Not(IsEmpty())) << each.data->awardType << ' ' << each.data->id;
    EXPECT_EQ(Take({chest}).status, EErrorCode::RepeatGetReward);
}

TEST_F(SeasonPassTest, GivesWhatWasNotCollectedAtTheNextSignInAfterTheSeason) {
    Win(3); // two levels
    Change(BuySeasonPass);
    ASSERT_EQ(Take({{kFree, 1}}).status, EErrorCode::None);
    const std::int64_t coins = Owned(client).coin;
    SignIn(client);
    EXPECT_EQ(Owned(client).coin, coins); // the season goes on

    now += double(servers->store.world.seasonLength);
    const auto letters = [&] {
        const auto mails = Ask<std::vector<Mail>>(client, "InboxList", PlayerRequest{}).data.value();
        return std::ranges::count(mails, "Your rewards of the season pass", &Mail::title);
    };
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
    Change(BuySeasonPass);
    ASSERT_EQ(Take({{kPaid, 1}}).status, EErrorCode::None);
    const TokenRefreshResponse before = Pass();
    now += double(servers->store.world.seasonLength);
    const TokenRefreshResponse next = Pass();
    EXPECT_EQ(next.tokenInfo->tokenSeasonId, before.tokenInfo->tokenSeasonId + 1);
    EXPECT_EQ(next.tokenInfo->tokenVitality, 0);
    EXPECT_FALSE(next.tokenBuy);
    EXPECT_THAT(next.tokenAwards, IsEmpty());
    now -= double(servers->store.world.seasonLength);
    EXPECT_EQ(Pass().tokenInfo->tokenVitality, 300);
    EXPECT_TRUE(Pass().tokenBuy);
    EXPECT_EQ(Take({{kPaid, 1}}).status, EErrorCode::RepeatGetReward);
}

// Two devices don't know of each other's payments.
TEST_F(SeasonPassTest, WhoPaysTwiceHasTheNextOneToo) {
    for (int device = 0; device < 2; device++) Change(BuySeasonPass);
    for (bool isBought : {true, true, false}) {
        EXPECT_EQ(Pass().tokenBuy, isBought);
        now += double(servers->store.world.seasonLength);
    }
}

}

}
