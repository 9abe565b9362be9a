#include "common/records/ActivityRecords.h"
#include "server/rules/Times.h"
#include "tests/server/rules/WorthTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr std::int64_t kWeek = 7 * kDay;
constexpr std::int64_t kCash = 1'000'000;
enum Treasure { Pool, Hunt, Ball, Shards };

class TreasuresTest : public WorthTest {
protected:
    // The next week with such a treasure.
    void GoTo(Treasure treasure) {
        do now = double((std::int64_t(now) / kWeek + 1) * kWeek);
        while (std::int64_t(now) / kWeek % 4 != treasure);
        SetCash(kCash);
    }
    void SetCash(std::int64_t cash) {
        Visit mine(servers->store, {servers->store.PlayerOf(client.token)});
        mine.Mine<Wallet>().cash = cash;
        mine.Save();
    }
    std::int64_t Cash() { return Owned(client).cash; }

    LuckyTreasureRefreshData Board() { return Tell().luckyData.value(); }
    ServerActivityData Tell() {
        return Refresh(
                   {EActivityType::FindTreasure, EActivityType::LuckyTreasure, EActivityType::GhostTreasure})
            .data->datas.value();
    }
    ServerMsg<ActivityResponse> Refresh(std::vector<EActivityType> types) {
        return Ask<ActivityResponse>(client, "ActivityRefresh", ActivityRequest{.type = std::move(types)});
    }
    ServerMsg<ActivityRewardResponse> Draw(EActivityType type, int place, int count) {
        ActivityRewardRequest request;
        request.type = {type};
        request.rewardId = place;
        request.count = count;
        return Ask<ActivityRewardResponse>(client, "ActivityRewrad", request);
    }
};

TEST_F(TreasuresTest, OpenEachChestOnceForItsPrice) {
    using enum EActivityType;
    for (const auto& [treasure, type] :
         {std::pair(Pool, LuckyTreasure), {Ball, LuckyTreasure}, {Shards, GhostTreasure}}) {
        GoTo(treasure);
        const LuckyTreasureRefreshData board = Board();
        EXPECT_EQ(board.type, type);
        EXPECT_EQ(board.timer, kWeek);
        EXPECT_THAT(board.items, IsEmpty()) << "they were another week's";
        const std::int64_t whole = Cash();
        Refresh({type});
        EXPECT_EQ(Cash(), whole) << "the board is new";
        int best = 0;
        for (int place = 0; place < 9; place++) {
            const std::int64_t before = Cash();
            const auto won = Draw(type, place, -1).data.value();
            ASSERT_EQ(won.items.size(), 1);
            const RewardItem& item = won.items[0];
            EXPECT_EQ(Cash(),
                      before - board.lotteryCost + (item.type == ERewardItemType::Cash ? item.num : 0));
            EXPECT_EQ(won.luckData->items.back().id, place);
            best += treasure == Pool ? int(std::ranges::count(board.balls, item.itemId))
                                     : item.type == board.award->type && item.itemId == board.award->itemId;
            EXPECT_EQ(std::ranges::count(won.luckData->items, int(EquipQuality::S), &TreasureItem::quality),
                      best);
            EXPECT_EQ(Draw(type, place, -1).status, EErrorCode::RepeatGetReward);
        }
        EXPECT_EQ(best, 1) << treasure;
        for (int place : {-1, 9}) EXPECT_EQ(Draw(type, place, -1).status, EErrorCode::RepeatGetReward);
        const std::int64_t before = Cash();
        EXPECT_THAT(Refresh({type}).data->datas->luckyData->items, IsEmpty());
        EXPECT_EQ(Cash(), before - board.refreshCost);
        EXPECT_EQ(Draw(type, 0, -1).status, EErrorCode::None);
        SetCash(board.lotteryCost - 1);
        EXPECT_EQ(Draw(type, 1, -1).status, EErrorCode::CashNotEnough);
        EXPECT_EQ(Draw(FindTreasure, -1, 1).status, EErrorCode::ActivityOver);
    }
}

TEST_F(TreasuresTest, OutlastAClockThatIsAheadOnce) {
    constexpr std::int64_t kAhead = 52 * kWeek;
    GoTo(Pool);
    Draw(EActivityType::LuckyTreasure, 4, -1);
    now += kAhead;
    EXPECT_THAT(Board().items, IsEmpty());
    now -= kAhead;
    EXPECT_EQ(Board().items.at(0).id, 4);
}

TEST_F(TreasuresTest, LetPlayersChooseTheBalls) {
    GoTo(Pool);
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
    for (const std::vector<int>& wrong : {swapped, {}, {others[0]}, {2, others[1], others[2], others[3]}})
        EXPECT_FALSE(change(wrong).data->isSuccess);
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
        const auto drawn = Draw(EActivityType::FindTreasure, -1, 1).data.value();
        const RewardItem& shown = *hunt.items[std::size_t(drawn.findIndex)].award;
        EXPECT_EQ(drawn.items.at(0).type, shown.type);
        EXPECT_EQ(drawn.items.at(0).itemId, shown.itemId);
        without = drawn.findIndex == 0 ? 0 : without + 1;
        EXPECT_LE(without, 25);
        EXPECT_EQ(drawn.findData->luckValue, without * 4);
    }
    const std::int64_t before = Cash();
    const auto ten = Draw(EActivityType::FindTreasure, -1, 10).data.value();
    EXPECT_EQ(ten.items.size(), 10);
    std::int64_t won = 0;
    for (const RewardItem& item : ten.items) won += item.type == ERewardItemType::Cash ? item.num : 0;
    EXPECT_EQ(Cash(), before - hunt.premimCost + won);
    EXPECT_EQ(Refresh({EActivityType::LuckyTreasure}).status, EErrorCode::ActivityOver) << "last week's";
    for (int count : {0, 2, 1000})
        EXPECT_EQ(Draw(EActivityType::FindTreasure, -1, count).status, EErrorCode::ActivityAbort);
}

// Whoever wants the best prize opens chests until it is there, and takes a new board.
TEST_F(TreasuresTest, AreWorthNearlyWhatTheyCost) {
    constexpr int kBoards = 60, kDraws = 100;
    for (const Treasure treasure : {Pool, Ball, Shards}) {
        GoTo(treasure);
        double worth = 0, paid = 0;
        for (int i = 0; i < kBoards; i++) {
            const LuckyTreasureRefreshData board = Board();
            bool isFound = false;
            for (int place = 0; !isFound; place++) {
                const RewardItem item = Draw(board.type, place, -1).data->items.at(0);
                worth += Worth(item);
                paid += board.lotteryCost;
                isFound = Worth(item) > 200;
            }
            Refresh({board.type});
            paid += board.refreshCost;
        }
        EXPECT_LT(worth / paid, 1) << treasure;
        EXPECT_GT(worth / paid, .6) << treasure;
    }
    GoTo(Hunt);
    double worth = 0;
    for (int i = 0; i < kDraws; i++) {
        const auto drawn = Draw(EActivityType::FindTreasure, -1, 10).data.value();
        for (const RewardItem& item : drawn.items) worth += Worth(item);
    }
    const double share = worth / kDraws / Tell().findData->premimCost;
    EXPECT_LT(share, 1);
    EXPECT_GT(share, .6);
}

}

}
