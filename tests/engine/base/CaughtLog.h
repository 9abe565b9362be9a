// Collects what is logged while it lives, in place of stderr.
#pragma once
#include "engine/base/Log.h"

#include <mutex>

class CaughtLog {
public:
    CaughtLog() {
        engine::SetLogSink([this](engine::LogLevel level, const std::string& line) {
            std::lock_guard lock(mutex); // other threads log, too
            std::string& lines = level == engine::LogLevel::Info ? infos : faults;
            lines += line + "\n";
        });
    }
    ~CaughtLog() { engine::SetLogSink({}); }
    CaughtLog(const CaughtLog&) = delete;

    std::string infos, faults; // a line for each; `faults` are warnings and errors

private:
    std::mutex mutex;
};
