// Gifts that players can take again and again, and the videos that bring some of them.
#include "common/records/ReportRecords.h"
#include "common/records/RewardRecords.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

using BonusesTest = NewPlayerTest;

TEST_F(BonusesTest, ComeBackAfterTheirTime) {
    const FreeRewardData gift = servers->store.tables.GetAllData<FreeRewardData>().at(1);
    const auto take = [&] {
        return Ask<GetFreeRewardResponse>(client, "RewardReceiveFreeCoin",
                                          GetFreeRewardRequest{.id = gift.id});
    };
    const auto first = take();
    ASSERT_EQ(first.status, EErrorCode::None);
    EXPECT_EQ(first.data->reward->num, gift.rewardNum);
    EXPECT_EQ(first.data->freeRewardInfo->rewardCD, gift.coolDown);
    now += gift.coolDown - 1;
    EXPECT_EQ(take().status, EErrorCode::GetBonusRewardError);
    const auto all = Ask<BonusInfo>(client, "RewardFreeCoinInfo", RequestPlayer{});
    EXPECT_THAT(all.data->freeRewardList, Contains(Field(&FreeRewardInfo::rewardCD, 1)));
    now += 1;
    EXPECT_EQ(take().status, EErrorCode::None);
    EXPECT_EQ(SignIn(client).data->coin, me.coin + 2 * gift.rewardNum);
    now += 100 * kDay;
    EXPECT_EQ(take().status, EErrorCode::None);
    now -= 100 * kDay;
    EXPECT_EQ(take().status, EErrorCode::None) << "a wrong clock was set right";
}

TEST_F(BonusesTest, CountTheVideosOfADay) {
    const auto watch = [&](EVideoActivity activity, EVideoChannel channel) {
        Ask<EmptyResponse>(client, "AdLog", VideoEventRequest{.activity = activity, .channel = channel});
        return SignIn(client).data->videoRemainCnt;
    };
    const int all = me.videoRemainCnt;
    EXPECT_EQ(watch(EVideoActivity::VideoReward, EVideoChannel::box_video), all - 1);
    EXPECT_EQ(watch(EVideoActivity::VideoPlayTime, EVideoChannel::box_video), all - 1);
    EXPECT_EQ(watch(EVideoActivity::VideoReward, EVideoChannel::arena_video), all - 1) << "opens cards";
    now += kDay;
    EXPECT_EQ(SignIn(client).data->videoRemainCnt, all);
}

}

}
