// Gifts that can be taken again and again, each after its time.
#include "common/records/RewardRecords.h"
#include "common/tables/RewardTables.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

struct FreeGifts {
    static constexpr const char* kTopic = "free gifts";
    std::map<std::string, std::int64_t> readyAt; // by their row
    FIELDS(readyAt)
};

FreeRewardInfo Describe(Visit& visit, const FreeRewardData& gift) {
    const std::int64_t readyAt = visit.Mine<FreeGifts>().readyAt[std::to_string(gift.id)];
    return {gift.id, int(std::max(readyAt - visit.now, std::int64_t(0)))};
}

// There is no page yet that gives anything but for a video: nothing else may look as if it could be taken.
ServerMsg<BonusInfo> List(Visit& visit, const RequestPlayer&) {
    BonusInfo bonus{.videoRewarded = true, .resetTime = DayLeft(visit.now), .bindFacebookRewarded = true};
    bonus.sevenDayInfo.sevenRewardIds = visit.tables.GetKeyList<SevenRewardData>();
    for (const FreeRewardData& gift : visit.tables.GetAllData<FreeRewardData>())
        bonus.freeRewardList.push_back(gift.isWatchAd ? Describe(visit, gift)
                                                      : FreeRewardInfo{gift.id, int(DayLeft(visit.now))});
    return {.data = std::move(bonus)};
}

std::optional<RewardItem> Grant(Visit& visit, const FreeRewardData& gift) {
    switch (gift.rewardType) {
    case EBonusRewardType::Coin:
        return Give(visit, EItemType::Coin, 0, gift.rewardNum);
    case EBonusRewardType::Cash:
        return Give(visit, EItemType::Cash, 0, gift.rewardNum);
    case EBonusRewardType::Card: // of a class
        return Give(visit, EItemType::Card, gift.rewardNum, 1);
    }
    return {};
}

ServerMsg<GetFreeRewardResponse> Take(Visit& visit, const GetFreeRewardRequest& request) {
    const auto* gift = visit.tables.Find<FreeRewardData>(request.id);
    if (!gift || Describe(visit, *gift).rewardCD > 0) return {EErrorCode::GetBonusRewardError};
    const auto reward = Grant(visit, *gift);
    if (!reward) return {EErrorCode::GetBonusRewardError};
    visit.Mine<FreeGifts>().readyAt[std::to_string(gift->id)] = visit.now + gift->coolDown;
    return {.data = GetFreeRewardResponse{Describe(visit, *gift), reward}};
}

}

Routes BonusRoutes() {
    static constexpr Route routes[] = {
        {"RewardFreeCoinInfo", Kind::Asks, Follow<List>},
        {"RewardReceiveFreeCoin", Kind::Changes, Follow<Take>},
    };
    return routes;
}

}
