#pragma once
#include "engine/base/Log.h"

#include <mutex>

// Collects what is logged while it lives.
class CaughtLog {
public:
    CaughtLog() {
        engine::SetLogSink([this](engine::LogLevel level, const std::string& line) {
            std::lock_guard lock(mutex);
            (level == engine::LogLevel::Info ? infos : faults) += line + "\n";
        });
    }
    ~CaughtLog() { engine::SetLogSink({}); }

    std::string infos, faults;

private:
    std::mutex mutex;
};
