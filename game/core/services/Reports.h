// What the makers learn from players' devices. There is no provider yet.
#pragma once
#include "game/core/log/GameLog.h"

namespace game {

class GAHelper {
public:
    static void DesignEvent(const std::string& name) { GameLog::Log("Analytics", name); }
    static void TutorialLog(const std::string& step) { DesignEvent(step); }
};

class CrashReporter {
public:
    static void LogException(const std::string& /*message*/) {} // the game goes on after it
};

}
