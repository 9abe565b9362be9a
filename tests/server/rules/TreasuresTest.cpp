/*
 * Plays the weekly treasures as a client would and compares prizes, wallet and status codes with
 * the prices that the board or hunt itself announces. The tests share one clock, one client and
 * its wallet: GoTo comes first, as it sets the week and the cash, then Board or Tell reads what is
 * on, Draw buys, and Refresh with a single type asks for a new board. The last two tests weigh
 * long runs of prizes by Worth instead, and expect them to bring somewhat less than was paid.
 */
#include "common/records/ActivityRecords.h"
#include "server/rules/Times.h"
#include "tests/server/rules/WorthTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr std::int64_t kWeek = 7 * kDay;
constexpr std::int64_t kCash = 1'000'000;
constexpr int kPlaces = 9; // of a board

// Each week has one, in this order. Three are boards of closed chests; a hunt draws from a ring of prizes.
enum Treasure { Pool, Hunt, Ball, Shards };
// Pool and Ball share an activity type, so only the week tells them apart, and the tests need both
// halves of a pair.
constexpr std::pair<Treasure, EActivityType> kBoards[] = {{Pool, EActivityType::LuckyTreasure},
                                                          {Ball, EActivityType::LuckyTreasure},
                                                          {Shards, EActivityType::GhostTreasure}};

class TreasuresTest : public WorthTest {
protected:
    using enum EActivityType;

    // To the beginning of the next week with such a treasure.
    void GoTo(Treasure treasure) {
        // Moves at least one week on, even if such a treasure is on already: from week 5, Ball is
        // found in week 6, but Hunt (5 % 4 is 1) only in week 9. The division drops the part of
        // the week that has passed, so the clock stands exactly at a beginning.
        do now = double((std::int64_t(now) / kWeek + 1) * kWeek);
        while (std::int64_t(now) / kWeek % 4 != treasure);
        // Refilled each time, so that what one treasure has cost doesn't matter to the next.
        Set(client, &Wallet::cash, kCash);
    }
    std::int64_t Cash() { return Owned(client).cash; }
    static std::int64_t CashIn(const std::vector<RewardItem>& items) {
        // Prizes of cash go into the wallet that pays for the draw, so a comparison of balances
        // has to add them again.
        std::int64_t cash = 0;
        for (const RewardItem& item : items) cash += item.type == ERewardItemType::Cash ? item.num : 0;
        return cash;
    }

    LuckyTreasureRefreshData Board() { return Tell().luckyData.value(); }
    ServerActivityData Tell() {
        // Naming the three types together only reads, whichever is on. Naming one alone renews a
        // board that is begun, for a price, so this can't be shortened to the current type.
        return Refresh({FindTreasure, LuckyTreasure, GhostTreasure}).data->datas.value();
    }
    Answered<ActivityResponse> Refresh(std::vector<EActivityType> types) {
        return Ask<ActivityResponse>(client, "ActivityRefresh", ActivityRequest{.type = std::move(types)});
    }
    // A chest of a board has a place, and a hunt a count.
    Answered<ActivityRewardResponse> Draw(EActivityType type, int place, int count) {
        ActivityRewardRequest request;
        request.type = {type};
        request.rewardId = place;
        request.count = count;
        return Ask<ActivityRewardResponse>(client, "ActivityRewrad", request);
    }
};

TEST_F(TreasuresTest, BeginAnewEachWeek) {
    for (const auto& [treasure, type] : kBoards) {
        GoTo(treasure);
        const LuckyTreasureRefreshData board = Board();
        EXPECT_EQ(board.type, type);
        EXPECT_EQ(board.timer, kWeek);
        // Ball's turn comes after Pool's under the same type, so a chest kept from Pool's week
        // would show here.
        EXPECT_THAT(board.items, IsEmpty()) << "they were another week's";
        Draw(type, 0, -1);
        EXPECT_THAT(Board().items, SizeIs(1));
    }
}

TEST_F(TreasuresTest, OpenEachChestOnceForItsPrice) {
    for (const auto& [treasure, type] : kBoards) {
        SCOPED_TRACE(treasure);
        GoTo(treasure);
        const LuckyTreasureRefreshData board = Board();
        // The other boards name one award, which isBest reads without asking whether it is there;
        // Pool lists several balls instead.
        ASSERT_TRUE(treasure == Pool || board.award);
        const auto isBest = [&, treasure = treasure](const RewardItem& item) {
            if (treasure == Pool) return std::ranges::count(board.balls, item.itemId) > 0;
            return item.type == board.award->type && item.itemId == board.award->itemId;
        };
        int best = 0; // so far
        for (int place = 0; place < kPlaces; place++) {
            const std::int64_t before = Cash();
            const auto won = Draw(type, place, -1).data.value();
            ASSERT_EQ(won.items.size(), 1);
            EXPECT_EQ(Cash(), before - board.lotteryCost + CashIn(won.items));
            EXPECT_EQ(won.luckData->items.back().id, place);
            best += isBest(won.items[0]);
            // Exactly the best prize is shown with quality S: the count stays 0 until it is found
            // and is 1 from then on.
            EXPECT_EQ(std::ranges::count(won.luckData->items, int(EquipQuality::S), &TreasureItem::quality),
                      best);
            EXPECT_EQ(Draw(type, place, -1).status, EErrorCode::RepeatGetReward);
        }
        EXPECT_EQ(best, 1);
        // The places just outside 0 to 8 get the same answer as a chest that is open already.
        for (int place : {-1, kPlaces}) EXPECT_EQ(Draw(type, place, -1).status, EErrorCode::RepeatGetReward);
        EXPECT_EQ(Draw(FindTreasure, -1, 1).status, EErrorCode::ActivityOver);
    }
}

TEST_F(TreasuresTest, HaveANewBoardForItsPriceOnceTheOldOneIsBegun) {
    for (const auto& [treasure, type] : kBoards) {
        SCOPED_TRACE(treasure);
        GoTo(treasure);
        const LuckyTreasureRefreshData board = Board();
        // Asking for a new board before any chest is open costs nothing.
        Refresh({type});
        EXPECT_EQ(Cash(), kCash) << "the board is new";
        EXPECT_EQ(Draw(type, 0, -1).status, EErrorCode::None);
        const std::int64_t before = Cash();
        EXPECT_THAT(Refresh({type}).data->datas->luckyData->items, IsEmpty());
        EXPECT_EQ(Cash(), before - board.refreshCost);
        EXPECT_EQ(Draw(type, 0, -1).status, EErrorCode::None);
        // One less than a chest costs. Place 1 is still closed, so only the cash can be the reason
        // for the refusal.
        Set(client, &Wallet::cash, board.lotteryCost - 1);
        EXPECT_EQ(Draw(type, 1, -1).status, EErrorCode::CashNotEnough);
    }
}

TEST_F(TreasuresTest, OutlastAClockThatIsAheadOnce) {
    // A multiple of four weeks, so Pool is on at both times and Board has something to return.
    constexpr std::int64_t kAhead = 52 * kWeek;
    GoTo(Pool);
    Draw(LuckyTreasure, 4, -1);
    now += kAhead;
    EXPECT_THAT(Board().items, IsEmpty());
    now -= kAhead;
    // A look at the later week must not have replaced the board of the present one.
    EXPECT_EQ(Board().items.at(0).id, 4);
}

TEST_F(TreasuresTest, LetPlayersChooseTheBalls) {
    GoTo(Pool);
    // Indexed by the type of ball; a choice has to name one of each in this order.
    std::vector<std::vector<int>> balls(4);
    for (const EquipmentData& row : servers->store.tables.GetAllData<EquipmentData>())
        if (row.equipType == EquipType::Ball && row.equipQuality == EquipQuality::S)
            balls[std::size_t(row.ballType)].push_back(row.id);
    const auto change = [&](std::vector<int> ids) {
        return Ask<LuckyTreasureChangeResponse>(client, "LuckyTreasureChange",
                                                LuckyTreasureChangeRequest{.ballIds = std::move(ids)});
    };
    std::vector<int> others;
    for (const std::vector<int>& type : balls) {
        ASSERT_GT(type.size(), 1) << "there is nothing to choose";
        others.push_back(type.back());
    }
    EXPECT_TRUE(change(others).data->isSuccess);
    EXPECT_EQ(Board().balls, others);
    std::vector<int> swapped = others;
    std::swap(swapped[0], swapped[1]);
    // The swapped list has the right four balls, and fails by their order alone.
    for (const std::vector<int>& wrong : {swapped, {}, {others[0]}, {2, others[1], others[2], others[3]}})
        EXPECT_FALSE(change(wrong).data->isSuccess);
    // A refused choice leaves the former one in place.
    EXPECT_EQ(Board().balls, others);
    GoTo(Ball);
    EXPECT_EQ(change(others).status, EErrorCode::ActivityOver);
}

TEST_F(TreasuresTest, HuntsBringTheBestPrizeInTime) {
    GoTo(Hunt);
    const FindTreasureRefreshData hunt = Tell().findData.value();
    ASSERT_EQ(hunt.items.size(), 10);
    int without = 0;
    for (int i = 0; i < 200; i++) {
        const auto drawn = Draw(FindTreasure, -1, 1).data.value();
        const RewardItem& shown = *hunt.items[std::size_t(drawn.findIndex)].award;
        EXPECT_EQ(drawn.items.at(0).type, shown.type);
        EXPECT_EQ(drawn.items.at(0).itemId, shown.itemId);
        without = drawn.findIndex == 0 ? 0 : without + 1;
        // The best prize is at index 0. After 25 draws without it the next must bring it, so 200
        // draws hold at least seven. The luck shown grows by 4 with each miss, to 100 at most, and
        // falls back to 0 with the prize.
        EXPECT_LE(without, 25);
        EXPECT_EQ(drawn.findData->luckValue, without * 4);
    }
    const std::int64_t before = Cash();
    const auto ten = Draw(FindTreasure, -1, 10).data.value();
    EXPECT_EQ(ten.items.size(), 10);
    // Ten draws together are paid once, by their own price.
    EXPECT_EQ(Cash(), before - hunt.premimCost + CashIn(ten.items));
    EXPECT_EQ(Refresh({LuckyTreasure}).status, EErrorCode::ActivityOver) << "last week's";
    for (int count : {0, 2, 1000}) EXPECT_EQ(Draw(FindTreasure, -1, count).status, EErrorCode::ActivityAbort);
}

// Whoever wants the best prize opens chests until it is there, and takes a new board.
TEST_F(TreasuresTest, AreWorthNearlyWhatTheyCost) {
    constexpr int kNewBoards = 60;
    constexpr double kLeastOfTheBest = 200; // worth in cash
    for (const Treasure treasure : {Pool, Ball, Shards}) {
        GoTo(treasure);
        double worth = 0, paid = 0;
        for (int i = 0; i < kNewBoards; i++) {
            const LuckyTreasureRefreshData board = Board();
            bool isFound = false;
            for (int place = 0; place < kPlaces && !isFound; place++) {
                const RewardItem item = Draw(board.type, place, -1).data->items.at(0);
                worth += Worth(item);
                paid += board.lotteryCost;
                // A ball of class S is worth 500 and one of the class below 150, so 200 lies
                // between them.
                isFound = Worth(item) > kLeastOfTheBest;
            }
            EXPECT_TRUE(isFound);
            Refresh({board.type});
            paid += board.refreshCost;
        }
        EXPECT_LT(worth / paid, 1) << treasure;
        EXPECT_GT(worth / paid, .6) << treasure;
    }
}

TEST_F(TreasuresTest, HuntsAreWorthNearlyWhatTheyCost) {
    constexpr int kHunts = 400; // enough for luck to be even
    GoTo(Hunt);
    double worth = 0;
    for (int i = 0; i < kHunts; i++) {
        const ActivityRewardResponse drawn = Draw(FindTreasure, -1, 10).data.value();
        for (const RewardItem& item : drawn.items) worth += Worth(item);
    }
    // What ten draws bring on average, as a share of their price.
    const double share = worth / kHunts / Tell().findData.value().premimCost;
    EXPECT_LT(share, 1);
    EXPECT_GT(share, .6);
}

}

}
