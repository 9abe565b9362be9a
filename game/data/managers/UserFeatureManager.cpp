#include "game/data/managers/UserFeatureManager.h"

#include "common/rules/Unlocks.h"
#include "engine/base/Settings.h"
#include "game/api/ReportRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/Offers.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Session.h"

using namespace engine;

namespace game {

namespace {

bool IsAllOpen() {
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    return !user || !user->isUnlockSystemWork;
}
std::string KeyOf(Features feature) { return Concat(Session::AccountMark(), "Feature-", int(feature)); }
bool IsThere(Features feature) { return feature != Features::Subscription || CanBeHad(CostType::CP); }
bool ServerKnows(Features feature) { return std::ranges::count(Player().unlcokedInfo, int(feature)) > 0; }

}

bool UserFeatureManager::IsUnlocked(Features feature) const {
    return IsThere(feature) && (IsAllOpen() || ServerKnows(feature) || GetFeature(feature));
}

bool UserFeatureManager::TryToUnlock(Features feature, bool* first) {
    if (first) *first = false;
    if (!IsThere(feature)) return false;
    if (IsAllOpen() || GetFeature(feature)) return true;
    const auto* condition = FindRow<UnlockConditionData>(int(feature));
    if (!condition) return false;
    const UserInfoKeeper& user = Player();
    const bool isMet = IsMet(*condition, user.matchCount, user.loginDay, user.maxEloScore);
    if (!isMet && !ServerKnows(feature)) return false;
    if (first) *first = true;
    NetworkManager::EventLog(LogEventType::PlayerUnlockStep, std::to_string(int(feature)));
    MarkFeature(feature, true);
    return true;
}

int UserFeatureManager::GetUnlockElo(Features feature) const {
    constexpr int kNever = 9999;
    const auto* condition = FindRow<UnlockConditionData>(int(feature));
    if (condition) return condition->eloScore;
    LogError("get config failed  ", int(feature));
    return kNever;
}

int UserFeatureManager::MatchesToUnlock(Features feature) const {
    const auto* condition = FindRow<UnlockConditionData>(int(feature));
    return condition ? std::max(condition->matchCount - Player().matchCount, 0) : 0;
}

std::string UserFeatureManager::HowToUnlock(Features feature) const {
    const int rating = GetUnlockElo(feature), matches = MatchesToUnlock(feature);
    const bool needsRating = rating > Player().maxEloScore || matches == 0;
    return needsRating ? LocalizeKey::Format("elo_unlock", rating)
                       : LocalizeKey::Format("unlock_by_matches", matches);
}

bool UserFeatureManager::GetFeature(Features feature) const {
    return Settings::GetInt(KeyOf(feature), 0) == 1;
}

// ALL_MATCH stands for matches of any kind. Only after a sign-in, Master alone doesn't open it: see below.
void UserFeatureManager::MarkFeature(Features feature, bool open) {
    if (open && feature >= Features::MATCH_START && feature <= Features::MATCH_END)
        MarkFeature(Features::ALL_MATCH, true);
    GameLog::Log("Mark feature", int(feature), open);
    Settings::SetInt(KeyOf(feature), open);
}

void UserFeatureManager::ResetOnLogin() {
    for (int feature = int(Features::START); feature <= int(Features::END); feature++)
        if (!ServerKnows(Features(feature))) MarkFeature(Features(feature), false);
    const bool hasMatch = GetFeature(Features::MATCH_START) || GetFeature(Features::Torments) ||
                          GetFeature(Features::SingleLevel); // Master alone doesn't count
    MarkFeature(Features::ALL_MATCH, hasMatch);
}

}
