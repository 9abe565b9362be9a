#include "game/data/managers/GAHelper.h"

#include "game/api/ReportRoutes.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

namespace {
constexpr const char* kTag = "Analytics";
}

void GAHelper::DesignEvent(const std::string& eventName) {
    GameLog::Log(kTag, "Design event", eventName);
    ProgressAnalytics::Instance().Design(eventName, {});
}

void GAHelper::DesignEvent(const std::string& eventName, float param) {
    GameLog::Log(kTag, "Design event", eventName, param);
    ProgressAnalytics::Instance().Design(eventName, param);
}

void GAHelper::TutorialLog(const std::string& eventString) {
    DesignEvent(eventString);
    NetworkManager::EventLog(LogEventType::Tutorial, eventString);
}

void GAHelper::EloMatch(P status) {
    const int band = Tables().GetEloDataId(Player().eloScore);
    Report(status, engine::Concat("PVP_", band));
}

int GAHelper::GetTournamentStage() {
    const auto& tournament = Cups().tournamentInfo;
    const int stage = tournament ? int(tournament->stage) : 1;
    return stage >= 2 && stage <= 4 ? stage : 1;
}

void GAHelper::Tournament(P status) {
    constexpr const char* kWords[] = {"start", "complete", "fail"};
    static_assert(int(P::Start) == 0 && int(P::Complete) == 1 && int(P::Fail) == 2);
    const int stage = GetTournamentStage();
    GameLog::Log(kTag, kWords[int(status)], "tournament", stage);
    Report(status, engine::Concat("tournament_", stage));
}

void GAHelper::TryBowlingChallenge() { ProgressAnalytics::Instance().Design("entry_challenge", {}); }
void GAHelper::StartPlayBowlingChallenge(bool isFree) {
    ProgressAnalytics::Instance().Design(isFree ? "free_challenge_start" : "pay_challenge_start", {});
}

}
