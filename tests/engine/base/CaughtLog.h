// Collects what is logged while it lives, in place of stderr.
#pragma once
#include "engine/base/Log.h"

#include <mutex>
#include <vector>

class CaughtLog {
public:
    CaughtLog() {
        engine::SetLogSink([this](engine::LogLevel level, const std::string& line) {
            std::lock_guard lock(mutex); // other threads log, too
            std::string& text = level == engine::LogLevel::Info ? infos : faults;
            text += line + "\n";
            lines.push_back(line);
        });
    }
    ~CaughtLog() { engine::SetLogSink({}); }
    CaughtLog(const CaughtLog&) = delete;

    std::vector<std::string> lines; // all of them
    std::string infos, faults; // the same by kind, each line with its end; `faults` has the warnings, too

private:
    std::mutex mutex;
};
