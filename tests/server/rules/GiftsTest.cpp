// What players get each day for nothing, or for a video.
#include "common/records/ReportRecords.h"
#include "common/records/RewardRecords.h"
#include "common/records/ShopRecords.h"
#include "common/records/WheelRecords.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Prizes.h"
#include "server/rules/Subscriptions.h"
#include "server/rules/Times.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr auto kRefused = EErrorCode::GetBonusRewardError;

class GiftsTest : public ServerTest {
protected:
    void SetUp() override {
        now = double(ClockDay(std::int64_t(now)) * kDay + kDay / 2); // noon
        Open();
        SignIn(client);
        config = servers->store.tables.Global();
    }
    void BecomeSubscriber() {
        Change(client, [](Visit& visit) { Subscribe(visit, ESubsriptionType::Basic, "token"); });
    }

    WheelInfo Wheel(EWheelType type) {
        return Ask<WheelDataResponse>(client, "SpinInfo", WheelDataRequest{.wheelTypes = {type}})
            .data->wheelInfos.at(0);
    }
    Answered<WheelSpinResult> Spin(EWheelType type, EWheelSpinType payment) {
        return Ask<WheelSpinResult>(
            client, "SpinReceive",
            WheelSpinRequest{.wheelUuid = Wheel(type).wheelUuid, .wheelType = payment});
    }
    BonusInfo Bonus() { return Ask<BonusInfo>(client, "RewardFreeCoinInfo", RequestPlayer{}).data.value(); }
    Answered<GetSevenDayRewardResponse> TakeDay(bool forVideo = false) {
        return Ask<GetSevenDayRewardResponse>(client, "RewardReceiveDailyReward",
                                              GetSevenDayRewawrdRequest{.isAdGet = forVideo});
    }
    int CoinsOfTheFirstDay() { return servers->store.tables.GetAllData<SevenRewardData>().front().numOrId; }
    Answered<GetFreeRewardResponse> TakeFree(int id) {
        return Ask<GetFreeRewardResponse>(client, "RewardReceiveFreeCoin", GetFreeRewardRequest{.id = id});
    }
    Answered<GetTaskRewardResponse> TakeChest() { // for videos
        return Ask<GetTaskRewardResponse>(client, "RewardReceiveTaskReward",
                                          GetTaskRewardRequest{.type = ETaskRewardType::VideoTask});
    }
    void Watch(int videos) {
        for (int i = 0; i < videos; i++)
            Ask<EmptyResponse>(client, "AdLog",
                               VideoEventRequest{.activity = EVideoActivity::VideoReward,
                                                 .channel = EVideoChannel::arena_video});
    }

    Client client{"device"};
    GlobalConfigData config;
};

// ---- wheels

TEST_F(GiftsTest, TheFreeWheelTurnsOnceADayAndForVideos) {
    using enum EWheelSpinType;
    const auto type = EWheelType::FreeWheel;
    EXPECT_THAT(Wheel(type).wheelItemIdList, SizeIs(10));
    EXPECT_EQ(Spin(type, Cash).status, EErrorCode::WheelUuidError);
    EXPECT_EQ(Spin(type, Free).status, EErrorCode::None);
    EXPECT_EQ(Spin(type, Free).status, EErrorCode::WheelAdCd);
    for (int left = config.spinVideoTimes; left > 0; left--) {
        EXPECT_EQ(Wheel(type).spinType, Ad);
        EXPECT_EQ(Wheel(type).adRemainCnt, left);
        EXPECT_EQ(Spin(type, Ad).status, EErrorCode::None);
        EXPECT_EQ(Spin(type, Ad).status, EErrorCode::WheelAdCd);
        now += config.spinVideoCoolDown;
    }
    EXPECT_EQ(Wheel(type).adRemainCD, ClockDayLeft(std::int64_t(now)));
    now += kDay;
    EXPECT_EQ(Wheel(type).spinType, Free);
    EXPECT_EQ(Wheel(type).adRemainCnt, config.spinVideoTimes);
}

TEST_F(GiftsTest, EachSpinOfTheSuperWheelIsPaidFor) {
    using enum EWheelSpinType;
    const auto type = EWheelType::SuperWheel;
    Set(client, &Wallet::cash, config.superWheelCost);
    EXPECT_EQ(Spin(type, Free).status, EErrorCode::SubscriptionEnd);
    EXPECT_EQ(Spin(type, Ad).status, EErrorCode::WheelAdCd);
    const std::string uuid = Wheel(type).wheelUuid;
    const auto won = Spin(type, Cash);
    ASSERT_EQ(won.status, EErrorCode::None);
    const RewardItem& prize = won.data->rewardItems.at(0);
    const int cashWon = prize.type == ERewardItemType::Cash ? prize.num : 0;
    EXPECT_EQ(Owned(client).cash, cashWon);
    const auto again =
        Ask<WheelSpinResult>(client, "SpinReceive", WheelSpinRequest{.wheelUuid = uuid, .wheelType = Cash});
    EXPECT_EQ(again.status, EErrorCode::WheelUuidError);
    Set(client, &Wallet::cash, 0);
    EXPECT_EQ(Spin(type, Cash).status, EErrorCode::CashNotEnough);
}

TEST_F(GiftsTest, SubscribersSpinTheSuperWheelOnceForNothing) {
    using enum EWheelSpinType;
    const auto type = EWheelType::SuperWheel;
    BecomeSubscriber();
    EXPECT_EQ(Spin(type, Cash).status, EErrorCode::WheelUuidError) << "a free one waits";
    EXPECT_EQ(Spin(type, Free).status, EErrorCode::None);
    EXPECT_EQ(Wheel(type).spinType, Cash);
}

TEST_F(GiftsTest, EveryPlaceOfAWheelWinsWhatItShows) {
    constexpr int kSpins = 300;
    std::set<int> places;
    for (int i = 0; i < kSpins; i++, now += kDay) {
        const WheelInfo wheel = Wheel(EWheelType::FreeWheel);
        const auto won = Spin(EWheelType::FreeWheel, EWheelSpinType::Free).data.value();
        places.insert(won.resultIndex);
        const auto* row =
            servers->store.tables.Find<WheelData>(wheel.wheelItemIdList.at(std::size_t(won.resultIndex)));
        ASSERT_TRUE(row);
        if (row->rewardType != EItemType::Coin && row->rewardType != EItemType::Cash) continue;
        EXPECT_EQ(int(won.rewardItems.at(0).type), int(row->rewardType));
        EXPECT_EQ(won.rewardItems.at(0).num, row->numOrId);
    }
    EXPECT_THAT(places, SizeIs(10));
    Visit visit(servers->store, {IdOf(client)});
    EXPECT_EQ(CountOf(visit, visit.me, Deed::WheelSpin), kSpins);
}

// ---- seven days

TEST_F(GiftsTest, EachDayBringsItsGiftOnce) {
    for (int day = 0; day < 8; day++) {
        EXPECT_EQ(Bonus().sevenDayInfo.currentIndex, day % 7);
        EXPECT_TRUE(Bonus().sevenDayInfo.canReward);
        const auto gift = TakeDay();
        ASSERT_EQ(gift.status, EErrorCode::None);
        EXPECT_EQ(gift.data->sevenDayInfo->currentIndex, day % 7);
        EXPECT_EQ(TakeDay(true).status, kRefused);
        if (day == 6) {
            const int ball = servers->store.tables.GetAllData<SevenRewardData>().back().numOrId;
            EXPECT_EQ(gift.data->rewardList.at(0).itemId, ball);
        }
        now += day == 2 ? 3 * kDay : kDay; // days without a visit don't count
    }
}

TEST_F(GiftsTest, AVideoDoublesTheGiftOfADay) {
    EXPECT_EQ(TakeDay(true).data->rewardList.at(0).num, 2 * CoinsOfTheFirstDay());
}

TEST_F(GiftsTest, AWrongClockRepeatsNoDay) {
    TakeDay();
    now += 100 * kDay;
    EXPECT_EQ(TakeDay().status, EErrorCode::None);
    now -= 100 * kDay;
    EXPECT_EQ(TakeDay().status, kRefused);
    now += kDay;
    EXPECT_EQ(TakeDay().status, EErrorCode::None);
}

// ---- videos

TEST_F(GiftsTest, VideosFillAChestEachDay) {
    const int all = config.videoTaskTimes;
    Watch(all - 1);
    EXPECT_EQ(TakeChest().status, kRefused);
    now += kDay;
    Watch(3);
    EXPECT_EQ(Bonus().watchedVideoNum, all) << "what was begun yesterday counts";
    const auto chest = TakeChest().data.value();
    EXPECT_THAT(chest.rewardItems, Not(IsEmpty()));
    EXPECT_TRUE(chest.bonusInfo->videoRewarded);
    Watch(all);
    EXPECT_EQ(TakeChest().status, EErrorCode::RepeatGetReward);

    now += kDay;
    BecomeSubscriber();
    EXPECT_FALSE(Bonus().videoRewarded);
    Watch(all);
    EXPECT_THAT(TakeChest().data->boxItems, SizeIs(2));
}

TEST_F(GiftsTest, VideosBringNothingWhereThereAreNone) {
    hasVideos = false;
    Watch(config.videoTaskTimes);
    EXPECT_EQ(TakeChest().status, kRefused);
    EXPECT_EQ(Spin(EWheelType::FreeWheel, EWheelSpinType::Free).status, EErrorCode::None);
    EXPECT_EQ(Spin(EWheelType::FreeWheel, EWheelSpinType::Ad).status, EErrorCode::WheelAdCd);
    EXPECT_EQ(TakeDay(true).data->rewardList.at(0).num, CoinsOfTheFirstDay());
    const auto fromSky = Ask<SkyFallPackageResponse>(client, "SkyFallPackage", SkyFallPackageRequest{}).data;
    for (const GetMethod method : {GetMethod::watchAd, GetMethod(7)})
        EXPECT_EQ(StatusOf<GetSkyFallPackageResponse>(
                      client, "GetSkyFallPackage",
                      GetSkyFallPackageRequest{.packageUuid = fromSky->uuid, .method = method}),
                  EErrorCode::ProductNotFound);
}

TEST_F(GiftsTest, FreeCashIsFollowedByMoreForTwoVideos) {
    const auto extra = [&](int cash) {
        now += 15; // as long as a video
        return Ask<GetBonusDoubleRewardResponse>(client, "RewardReceiveBonusDouble",
                                                 GetBonusDoubleRewardRequest{.cash = cash});
    };
    EXPECT_EQ(extra(2).status, kRefused);
    const auto& gifts = servers->store.tables.GetAllData<FreeRewardData>();
    const FreeRewardData& gift = NeedBy(gifts, EBonusRewardType::Cash, &FreeRewardData::rewardType);
    const std::int64_t before = Owned(client).cash;
    EXPECT_EQ(TakeFree(gift.id).status, EErrorCode::None);
    EXPECT_EQ(extra(-5).status, kRefused);
    EXPECT_EQ(extra(1000).data->cashReward, 2);
    EXPECT_EQ(extra(4).data->cashReward, 4);
    EXPECT_EQ(extra(6).status, kRefused);
    EXPECT_EQ(Owned(client).cash, before + gift.rewardNum + 6);
}

TEST_F(GiftsTest, SubscribersGetMoreOfWhatIsFree) {
    BecomeSubscriber();
    for (const FreeRewardData& gift : servers->store.tables.GetAllData<FreeRewardData>()) {
        const bool isBall = gift.rewardType == EBonusRewardType::Card;
        EXPECT_EQ(TakeFree(gift.id).data->reward->num, isBall ? 1 : 2 * gift.rewardNum) << gift.id;
    }
}

}

}
