// The engine's log. The game puts its own sink in place; until then lines go to stderr. Any thread.
#pragma once
#include "engine/base/Concat.h"

#include <functional>
#include <string>

namespace engine {

enum class LogLevel { Info, Warning, Error };
using LogSink = std::function<void(LogLevel, const std::string& line)>;

void SetLogSink(LogSink sink);   // gets every line in place of stderr; an empty one restores that
void SetLogWatch(LogSink watch); // gets every line besides, for tests and tools
// Whatever the text is, it becomes one line of a few hundred characters.
void WriteLog(LogLevel level, const std::string& text);

template <class... Parts> void LogInfo(const Parts&... parts) { WriteLog(LogLevel::Info, Concat(parts...)); }
template <class... Parts> void LogWarning(const Parts&... parts) {
    WriteLog(LogLevel::Warning, Concat(parts...));
}
template <class... Parts> void LogError(const Parts&... parts) {
    WriteLog(LogLevel::Error, Concat(parts...));
}

}
