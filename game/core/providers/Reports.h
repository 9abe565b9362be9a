// What the makers learn from players' devices. There is no provider yet.
#pragma once
#include "game/core/log/GameLog.h"

namespace game {

class GAHelper {
public:
    static void DesignEvent(const std::string& name) { GameLog::Log("Analytics", name); }
    static void TutorialLog(const std::string& step) { DesignEvent(step); }
    static void StartSingleLevel(int levelId) { Progression("start", levelId); }
    static void CompleteSingleLevel(int levelId) { Progression("complete", levelId); }
    static void FailSingleLevel(int levelId) { Progression("fail", levelId); }
    static void CompleteEloMatch() { GameLog::Log("Analytics", "complete", "elo_match"); }
    static void CompleteTournament() { GameLog::Log("Analytics", "complete", "tournament"); }

private:
    static void Progression(const char* status, int levelId) {
        GameLog::Log("Analytics", status, engine::Concat("single_game_", levelId + 1));
    }
};

class CrashReporter {
public:
    static void LogException(const std::string& /*message*/) {} // the game goes on after it
};

}
