#include "server/net/ServerLog.h"

#include "engine/base/Typed.h"
#include "server/store/ServerWorld.h"

#include <cmath>
#include <cstdio>

namespace game::server {

std::optional<std::string> ServerLog::Pass(engine::LogLevel level, std::string_view line) {
    constexpr int kMostLines = 10;        // in a second
    constexpr std::size_t kLongest = 300; // bytes
    if (level == engine::LogLevel::Info) return {};
    std::lock_guard lock(mutex);
    std::string before;
    if (std::abs(now() - second) >= 1) {
        if (dropped > 0) before = engine::Concat("(", dropped, " more lines)\n");
        second = now();
        lines = dropped = 0;
    }
    lines++;
    if (lines > kMostLines) {
        dropped++;
        return {};
    }
    const char* kind = level == engine::LogLevel::Error ? "error: " : "warning: ";
    // Strangers may have written a part of it, which can't begin a line of its own then.
    return engine::Concat(before, kind, engine::OneLine(line.substr(0, kLongest)));
}

void UseServerLog() {
    const auto log = std::make_shared<ServerLog>(SteadyNow);
    engine::SetLogSink([log](engine::LogLevel level, const std::string& line) {
        if (const auto text = log->Pass(level, line)) std::fprintf(stderr, "%s\n", text->c_str());
    });
}

}
