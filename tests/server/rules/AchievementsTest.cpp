#include "common/records/AchievementRecords.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class AchievementsTest : public ServerTest {
protected:
    void SetUp() override {
        Open();
        SignIn(client);
    }
    void Do(Deed deed, int count) {
        Visit visit(servers->store, {servers->store.PlayerOf(client.token), client.token, "", 0});
        Did(visit, visit.me, deed, count);
        visit.Save();
    }
    AchievementItem Find(int id) {
        const auto all = Ask<AchievementInfoResponse>(client, "AchievementList", RequestPlayer{});
        return *std::ranges::find(all.data->achievementList, id, &AchievementItem::id);
    }
    ServerMsg<GetAchievementRewardResponse> Take(int id, bool isDoubled = false) {
        return Ask<GetAchievementRewardResponse>(
            client, "AchievementReceive",
            GetAchievementRewardRequest{.achievementId = id, .watchAdGet = isDoubled});
    }

    Client client{"device"};
};

TEST_F(AchievementsTest, PayOnceWhenTheyAreReached) {
    constexpr int kTenStrikes = 1, kHundredStrikes = 2, kTenSpares = 4;
    Do(Deed::Strike, 9);
    EXPECT_EQ(Find(kTenStrikes).current, 9);
    EXPECT_EQ(Take(kTenStrikes).status, EErrorCode::AchievementNotFinish);
    EXPECT_EQ(Take(12345).status, EErrorCode::AchievementNotFinish);
    Do(Deed::Strike, 3);
    EXPECT_EQ(Find(kTenStrikes).status, EAchievementStatus::Reward);
    EXPECT_EQ(Find(kTenStrikes).current, 10);
    const std::int64_t coins = Owned(client).coin;
    EXPECT_EQ(Take(kTenStrikes).data->rewardItems.at(0).num, 500);
    EXPECT_EQ(Take(kTenStrikes).status, EErrorCode::RepeatGetReward);
    EXPECT_EQ(Owned(client).coin, coins + 500);
    EXPECT_EQ(Find(kTenStrikes).status, EAchievementStatus::Finish);

    Do(Deed::Strike, 88);
    EXPECT_EQ(Take(kHundredStrikes, true).data->rewardItems.at(0).num, 30); // doubled by a video
    Do(Deed::Spare, 10);
    EXPECT_EQ(Take(kTenSpares, true).data->rewardItems.at(0).num, 500) << "no video is that short";
}

// Whatever the table counts can be done.
TEST_F(AchievementsTest, AllCanBeReached) {
    for (const AchievementData& row : servers->store.tables.GetAllData<AchievementData>()) {
        const auto deed = Deed(row.type);
        Do(deed == Deed::FunPlay ? Deed::StrikePlay : deed, row.goalNum);
        const bool isOwned = deed == Deed::Ball || deed == Deed::Pins || deed == Deed::Friend ||
                             deed == Deed::Level; // counted where they are kept
        if (!isOwned) {
            EXPECT_EQ(Find(row.id).status, EAchievementStatus::Reward) << row.id;
        }
    }
}

}

}
