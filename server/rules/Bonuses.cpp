#include "server/rules/Bonuses.h"

#include "common/rules/FreeGifts.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Prizes.h"
#include "server/rules/Subscriptions.h"
#include "server/rules/Times.h"
#include "server/rules/Videos.h"

namespace game::server {

namespace {

// The free gifts of the page, rows of FreeRewardData. Each can be taken again after its time.
struct FreeGifts {
    static constexpr const char* kTopic = "free gifts";
    std::map<std::string, std::int64_t> readyAt; // by the id of their row
    int extraCash = 0; // step of the extra cash that is offered: see ExtraCash; 0: none
    FIELDS(readyAt, extraCash)
};

FreeRewardInfo Describe(Visit& visit, const FreeRewardData& gift) {
    const std::int64_t readyAt = visit.Mine<FreeGifts>().readyAt[std::to_string(gift.id)];
    return {gift.id, int(WaitLeft(visit, readyAt, gift.coolDown))};
}

ServerMsg<BonusInfo> ListBonuses(Visit& visit, const RequestPlayer&) { return {.data = BonusOf(visit)}; }

ServerMsg<GetFreeRewardResponse> TakeBonus(Visit& visit, const GetFreeRewardRequest& request) {
    const auto* gift = visit.tables.Find<FreeRewardData>(request.id);
    if (!gift || Describe(visit, *gift).rewardCD > 0) return {EErrorCode::GetBonusRewardError};
    const Given given = Give(visit, PrizesOf(*gift), GiftMultiple(*gift, PerkOf(visit, PerkFor(*gift))));
    if (given.items.empty()) return {EErrorCode::GetBonusRewardError};
    FreeGifts& gifts = visit.Mine<FreeGifts>();
    gifts.readyAt[std::to_string(gift->id)] = visit.now + gift->coolDown;
    if (gift->rewardType == EBonusRewardType::Cash) gifts.extraCash = 1;
    return {.data = GetFreeRewardResponse{Describe(visit, *gift), given.items.front()}};
}

// After free cash, the player can watch further videos for more.
ServerMsg<GetBonusDoubleRewardResponse> TakeExtra(Visit& visit, const GetBonusDoubleRewardRequest& request) {
    int& step = visit.Mine<FreeGifts>().extraCash;
    const int cash = std::min(request.cash, ExtraCash(step, IsSubscriber(visit, visit.me)));
    if (cash <= 0 || !TakeVideo(visit)) return {EErrorCode::GetBonusRewardError};
    step = step < kExtraCashSteps ? step + 1 : 0;
    Give(visit, EItemType::Cash, 0, cash);
    return {.data = GetBonusDoubleRewardResponse{cash}};
}

}

BonusInfo BonusOf(Visit& visit) {
    BonusInfo bonus{.sevenDayInfo = SevenDaysOf(visit),
                    .resetTime = DayLeft(visit),
                    .doubleCashRewardToggle = true,
                    .doubleSevenRewardToggle = true};
    DescribeTasks(visit, bonus);
    for (const FreeRewardData& gift : visit.tables.GetAllData<FreeRewardData>())
        bonus.freeRewardList.push_back(Describe(visit, gift));
    return bonus;
}

static constexpr Route kBonusRoutes[] = {
    {"RewardFreeCoinInfo", Kind::Asks, Follow<ListBonuses>},
    {"RewardReceiveFreeCoin", Kind::Changes, Follow<TakeBonus>},
    {"RewardReceiveBonusDouble", Kind::Changes, Follow<TakeExtra>},
};
Routes BonusRoutes() { return kBonusRoutes; }

}
