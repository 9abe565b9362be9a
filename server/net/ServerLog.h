// The log of a server for others. What they send can fill neither the disk nor the terminal: a few lines a
// second, none of them long, and only what went wrong.
#pragma once
#include "engine/base/Log.h"

#include <mutex>
#include <optional>

namespace game::server {

class ServerLog {
public:
    explicit ServerLog(std::function<double()> now) : now(std::move(now)) {} // seconds
    // As it is to be written, if it is. From any thread.
    std::optional<std::string> Pass(engine::LogLevel level, std::string_view line);

private:
    const std::function<double()> now;
    std::mutex mutex;
    double second = 0; // that is counted
    int lines = 0, dropped = 0;
};

void UseServerLog(); // on the terminal

}
