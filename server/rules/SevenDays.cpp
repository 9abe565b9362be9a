// A gift for each day on which players come, seven in turn.
#include "common/tables/RewardTables.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Bonuses.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Prizes.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

struct DayGifts {
    static constexpr const char* kTopic = "seven days";
    int taken = 0;
    std::int64_t lastDay = 0;
    FIELDS(taken, lastDay)
};

ServerMsg<GetSevenDayRewardResponse> TakeDayGift(Visit& visit, const GetSevenDayRewawrdRequest& request) {
    const SevenDayInfo days = SevenDaysOf(visit);
    visit.keepsAnyway = true; // a wrong day that has been set right
    if (!days.canReward) return {EErrorCode::GetBonusRewardError};
    const auto* row = visit.tables.Find<SevenRewardData>(days.sevenRewardIds[std::size_t(days.currentIndex)]);
    const Given given = Give(visit, PrizesOf(*row), request.isAdGet && HasVideos(visit) ? 2 : 1);
    DayGifts& gifts = visit.Mine<DayGifts>();
    gifts.taken++;
    gifts.lastDay = Today(visit);
    return {.data = GetSevenDayRewardResponse{given.items, SevenDaysOf(visit)}};
}

}

SevenDayInfo SevenDaysOf(Visit& visit) {
    DayGifts& gifts = visit.Mine<DayGifts>();
    SevenDayInfo days{.sevenRewardIds = visit.tables.GetKeyList<SevenRewardData>(),
                      .canReward = CorrectAndTellIfOver(gifts.lastDay, visit)};
    const int today = days.canReward ? gifts.taken : gifts.taken - 1;
    days.currentIndex = today % int(days.sevenRewardIds.size());
    return days;
}

Routes SevenDayRoutes() {
    static constexpr Route routes[] = {
        {"RewardReceiveDailyReward", Kind::Changes, Follow<TakeDayGift>},
    };
    return routes;
}

}
