// Tells the makers of faults which the game has survived. A port brings it; the desktop only has its log.
#pragma once
#include "game/core/providers/Provided.h"

#include <string>

namespace game {

class CrashReports : public Provided<CrashReports> {
public:
    virtual ~CrashReports() = default;
    virtual void LogException(const std::string& /*message*/) {}
};

}
