// What the makers learn from players' devices.
#pragma once
#include "game/core/log/GameLog.h"
#include "game/core/providers/Analytics.h"

namespace game {

// Faults that the game has survived. A port brings the service; the desktop only has its log.
class CrashReports : public Provided<CrashReports> {
public:
    virtual ~CrashReports() = default;
    virtual void LogException(const std::string& /*message*/) {}
};

class CrashReporter {
public:
    static void LogException(const std::string& message) { CrashReports::Instance().LogException(message); }
};

}
