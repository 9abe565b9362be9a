// The log of a public server, limited to a few short lines a second and to what went wrong, so that clients
// can fill neither the disk nor the terminal.
#pragma once
#include "engine/base/Log.h"

#include <mutex>
#include <optional>

namespace game::server {

class ServerLog {
public:
    explicit ServerLog(std::function<double()> now) : now(std::move(now)) {} // seconds
    // Returns the line as it should be written, or nothing when it is left out. Any thread may call this.
    std::optional<std::string> Pass(engine::LogLevel level, std::string_view line);

private:
    const std::function<double()> now;
    std::mutex mutex;
    double second = 0; // when the second began whose lines are counted
    int lines = 0, dropped = 0;
};

void UseServerLog(); // writes the program's log through a ServerLog

}
