// Gifts that can be taken again and again, each after its time.
#include "common/records/RewardRecords.h"
#include "common/tables/RewardTables.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Prizes.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

struct FreeGifts {
    static constexpr const char* kTopic = "free gifts";
    std::map<std::string, std::int64_t> readyAt; // by their row
    FIELDS(readyAt)
};

FreeRewardInfo Describe(Visit& visit, const FreeRewardData& gift) {
    const std::int64_t left = visit.Mine<FreeGifts>().readyAt[std::to_string(gift.id)] - visit.now;
    const bool isWaiting = left > 0 && left <= gift.coolDown; // more: the clock was wrong
    return {gift.id, isWaiting ? int(left) : 0};
}

// There is no page yet that gives anything but for a video: nothing else may look as if it could be taken.
BonusInfo Bonuses(Visit& visit) {
    BonusInfo bonus{.videoRewarded = true,
                    .resetTime = DayLeft(visit.now),
                    .bindFacebookRewarded = visit.Mine<Profile>().isBindingRewarded};
    bonus.sevenDayInfo.sevenRewardIds = visit.tables.GetKeyList<SevenRewardData>();
    for (const FreeRewardData& gift : visit.tables.GetAllData<FreeRewardData>())
        bonus.freeRewardList.push_back(gift.isWatchAd ? Describe(visit, gift)
                                                      : FreeRewardInfo{gift.id, int(DayLeft(visit.now))});
    return bonus;
}
ServerMsg<BonusInfo> List(Visit& visit, const RequestPlayer&) { return {.data = Bonuses(visit)}; }

// The chest for an account that is linked to another service.
ServerMsg<GetTaskRewardResponse> TakeForTask(Visit& visit, const GetTaskRewardRequest& request) {
    Profile& profile = visit.Mine<Profile>();
    if (request.type != ETaskRewardType::BindFacebook || profile.facebookId.empty())
        return {EErrorCode::GetBonusRewardError};
    if (std::exchange(profile.isBindingRewarded, true)) return {EErrorCode::RepeatGetReward};
    GetTaskRewardResponse reply;
    const Given given = Give(visit, {Prize::Chest(visit.tables.Global().bindFbBoxId)});
    reply.rewardItems = given.chests.front().items;
    reply.bonusInfo = Bonuses(visit);
    return {.data = std::move(reply)};
}

ServerMsg<GetFreeRewardResponse> Take(Visit& visit, const GetFreeRewardRequest& request) {
    const auto* gift = visit.tables.Find<FreeRewardData>(request.id);
    if (!gift || !gift->isWatchAd || Describe(visit, *gift).rewardCD > 0)
        return {EErrorCode::GetBonusRewardError};
    const Given given = Give(visit, PrizesOf(*gift));
    if (given.items.empty()) return {EErrorCode::GetBonusRewardError};
    visit.Mine<FreeGifts>().readyAt[std::to_string(gift->id)] = visit.now + gift->coolDown;
    return {.data = GetFreeRewardResponse{Describe(visit, *gift), given.items.front()}};
}

}

Routes BonusRoutes() {
    static constexpr Route routes[] = {
        {"RewardFreeCoinInfo", Kind::Asks, Follow<List>},
        {"RewardReceiveFreeCoin", Kind::Changes, Follow<Take>},
        {"RewardReceiveTaskReward", Kind::Changes, Follow<TakeForTask>},
    };
    return routes;
}

}
