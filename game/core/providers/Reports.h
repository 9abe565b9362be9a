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
    static void StartEloMatch() { Match("start", "elo_match"); }
    static void CompleteEloMatch() { Match("complete", "elo_match"); }
    static void FailEloMatch() { Match("fail", "elo_match"); }
    static void StartTournament() { Match("start", "tournament"); }
    static void CompleteTournament() { Match("complete", "tournament"); }
    static void FailTournament() { Match("fail", "tournament"); }
    static void StartBigwinMatch() { Match("start", "BigWin_Match"); }

private:
    static void Match(const char* status, const char* kind) { GameLog::Log("Analytics", status, kind); }
    static void Progression(const char* status, int levelId) {
        GameLog::Log("Analytics", status, engine::Concat("single_game_", levelId + 1));
    }
};

class CrashReporter {
public:
    static void LogException(const std::string& /*message*/) {} // the game goes on after it
};

}
