// The engine's log. The game may put its own sink in place; until then lines go to stderr.
#pragma once
#include <concepts>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

enum class LogLevel { Info, Warning, Error };
using LogSink = std::function<void(LogLevel, const std::string&)>;

void SetLogSink(LogSink sink);                          // an empty sink restores stderr
void SetLogWatch(LogSink watch);                        // gets every line too, in addition to the sink
void WriteLog(LogLevel level, const std::string& line); // from any thread

namespace detail {
inline void AppendText(std::string& out, std::string_view text) { out += text; }
inline void AppendText(std::string& out, char c) { out += c; }
template <std::same_as<bool> T> void AppendText(std::string& out, T b) { out += b ? "true" : "false"; }
void AppendText(std::string& out, double value);
void AppendText(std::string& out, float value);
template <std::integral T>
    requires(!std::same_as<T, bool>)
void AppendText(std::string& out, T value) {
    out += std::to_string(value);
}
}

// Joins texts and numbers without anything between.
template <class... Parts> std::string Concat(const Parts&... parts) {
    std::string out;
    (detail::AppendText(out, parts), ...);
    return out;
}

template <class... Parts> void LogInfo(const Parts&... parts) { WriteLog(LogLevel::Info, Concat(parts...)); }
template <class... Parts> void LogWarning(const Parts&... parts) {
    WriteLog(LogLevel::Warning, Concat(parts...));
}
template <class... Parts> void LogError(const Parts&... parts) {
    WriteLog(LogLevel::Error, Concat(parts...));
}

}
