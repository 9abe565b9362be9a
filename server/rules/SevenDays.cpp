// A gift for each day on which the player comes: seven different ones, again and again.
#include "common/tables/RewardTables.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Bonuses.h"
#include "server/rules/Prizes.h"
#include "server/rules/Rows.h"
#include "server/rules/Times.h"
#include "server/rules/Videos.h"

namespace game::server {

namespace {

struct DayGifts {
    static constexpr const char* kTopic = "seven days";
    int taken = 0;            // ever
    std::int64_t lastDay = 0; // on which one was taken
    FIELDS(taken, lastDay)
};

ServerMsg<GetSevenDayRewardResponse> TakeDayGift(Visit& visit, const GetSevenDayRewawrdRequest& request) {
    const SevenDayInfo days = SevenDaysOf(visit);
    visit.keepsAnyway = true; // SevenDaysOf may have corrected a day that a wrong clock has noted
    if (!days.canReward) return {EErrorCode::GetBonusRewardError};
    const int id = days.sevenRewardIds.at(std::size_t(days.currentIndex));
    const int times = request.isAdGet && HasVideos(visit) ? 2 : 1; // a video doubles it, without a limit
    const Given given = Give(visit, PrizesOf(RowOf<SevenRewardData>(visit.tables, id)), times);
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
    const int todays = days.canReward ? gifts.taken : gifts.taken - 1; // the number of today's gift, from 0
    days.currentIndex = todays % int(days.sevenRewardIds.size());      // the table is never empty
    return days;
}

static constexpr Route kSevenDayRoutes[] = {{"RewardReceiveDailyReward", Kind::Changes, Follow<TakeDayGift>}};
Routes SevenDayRoutes() { return kSevenDayRoutes; }

}
