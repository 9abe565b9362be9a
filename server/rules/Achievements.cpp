// Achievements: goals that count what a player has ever done. Each brings its reward once.
#include "common/records/AchievementRecords.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Deeds.h"
#include "server/rules/Prizes.h"
#include "server/rules/Videos.h"

namespace game::server {

namespace {

// Holds only the ids whose reward has been taken. Progress isn't kept here; Describe works it out
// from the deed count on each request.
struct AchievementsTaken {
    static constexpr const char* kTopic = "achievements";
    std::vector<int> ids;
    FIELDS(ids)
};

AchievementItem Describe(Visit& visit, const AchievementData& row) {
    const std::int64_t reached = CountOf(visit, visit.me, Deed(row.type));
    const bool isTaken = std::ranges::count(visit.Mine<AchievementsTaken>().ids, row.id) > 0;
    EAchievementStatus status = EAchievementStatus::Doing;
    // The later test wins, so a taken reward stays Finish even if the row's goal is afterwards
    // raised above the count.
    if (reached >= row.goalNum) status = EAchievementStatus::Reward;
    if (isTaken) status = EAchievementStatus::Finish;
    // Progress stops at the goal: 13 deeds for a goal of 10 are sent as 10. The minimum is taken
    // in 64 bits, before narrowing to int.
    return {.id = row.id, .current = int(std::min<std::int64_t>(reached, row.goalNum)), .status = status};
}

ServerMsg<AchievementInfoResponse> TellAchievements(Visit& visit, const RequestPlayer&) {
    AchievementInfoResponse all{.doubleRewardToggle = true};
    for (const AchievementData& row : visit.tables.GetAllData<AchievementData>())
        all.achievementList.push_back(Describe(visit, row));
    return {.data = std::move(all)};
}

ServerMsg<GetAchievementRewardResponse> TakeAchievement(Visit& visit,
                                                        const GetAchievementRewardRequest& request) {
    const auto* row = visit.tables.Find<AchievementData>(request.achievementId);
    if (!row) return {EErrorCode::AchievementNotFinish};
    // Uses Describe, so that the list and the claim judge an achievement by the same rule.
    const EAchievementStatus status = Describe(visit, *row).status;
    if (status == EAchievementStatus::Doing) return {EErrorCode::AchievementNotFinish};
    if (status == EAchievementStatus::Finish) return {EErrorCode::RepeatGetReward};
    visit.Mine<AchievementsTaken>().ids.push_back(row->id);
    // TakeVideo is called only once the checks have passed and if the game asked for the double
    // reward. When it returns false, the reward is still given, once.
    const int times = request.watchAdGet && TakeVideo(visit) ? 2 : 1;
    return {.data = GetAchievementRewardResponse{Give(visit, PrizesOf(*row), times).items}};
}

}

static constexpr Route kAchievementRoutes[] = {
    {"AchievementList", Kind::Asks, Follow<TellAchievements>},
    {"AchievementReceive", Kind::Changes, Follow<TakeAchievement>},
};
Routes AchievementRoutes() { return kAchievementRoutes; }

}
