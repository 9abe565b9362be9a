#include "common/records/AchievementRecords.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class AchievementsTest : public NewPlayerTest {
protected:
    static constexpr int kTenStrikes = 1, kHundredStrikes = 2, kTenSpares = 4;

    void Do(Deed deed, int count) {
        Change(client, [&](Visit& visit) { Did(visit, visit.me, deed, count); });
    }
    AchievementItem Find(int id) {
        const auto all = Ask<AchievementInfoResponse>(client, "AchievementList", RequestPlayer{});
        return NeedBy(all.data->achievementList, id, &AchievementItem::id);
    }
    Answered<GetAchievementRewardResponse> Take(int id, bool isDoubled = false) {
        return Ask<GetAchievementRewardResponse>(
            client, "AchievementReceive",
            GetAchievementRewardRequest{.achievementId = id, .watchAdGet = isDoubled});
    }
};

TEST_F(AchievementsTest, PayOnceWhenTheyAreReached) {
    Do(Deed::Strike, 9);
    EXPECT_EQ(Find(kTenStrikes).current, 9);
    EXPECT_EQ(Take(kTenStrikes).status, EErrorCode::AchievementNotFinish);
    EXPECT_EQ(Take(12345).status, EErrorCode::AchievementNotFinish);
    Do(Deed::Strike, 3);
    EXPECT_EQ(Find(kTenStrikes).status, EAchievementStatus::Reward);
    EXPECT_EQ(Find(kTenStrikes).current, 10);
    EXPECT_EQ(Take(kTenStrikes).data->rewardItems.at(0).num, 500);
    EXPECT_EQ(Take(kTenStrikes).status, EErrorCode::RepeatGetReward);
    EXPECT_EQ(Owned(client).coin, me.coin + 500);
    EXPECT_EQ(Find(kTenStrikes).status, EAchievementStatus::Finish);
}

TEST_F(AchievementsTest, PayTwiceAsMuchForAVideo) {
    Do(Deed::Strike, 100);
    EXPECT_EQ(Take(kHundredStrikes, true).data->rewardItems.at(0).num, 30);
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
