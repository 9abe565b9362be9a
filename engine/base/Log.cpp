#include "engine/base/Log.h"

#include <charconv>
#include <cstdio>
#include <mutex>

namespace engine {

namespace {
std::mutex sinkMutex;
std::shared_ptr<const LogSink> currentSink, currentWatch;

void Set(std::shared_ptr<const LogSink>& place, LogSink sink) {
    std::lock_guard lock(sinkMutex);
    place = sink ? std::make_shared<const LogSink>(std::move(sink)) : nullptr;
}
}

void SetLogSink(LogSink sink) { Set(currentSink, std::move(sink)); }
void SetLogWatch(LogSink watch) { Set(currentWatch, std::move(watch)); }

void WriteLog(LogLevel level, const std::string& line) {
    std::shared_ptr<const LogSink> sink, watch;
    {
        std::lock_guard lock(sinkMutex);
        sink = currentSink;
        watch = currentWatch;
    }
    if (watch) (*watch)(level, line);
    if (sink) return (*sink)(level, line);
    static const char* const names[] = {"", "warning: ", "error: "};
    std::fprintf(stderr, "%s%s\n", names[int(level)], line.c_str());
}

namespace detail {
void AppendText(std::string& out, double value) {
    char buffer[32];
    auto end = std::to_chars(buffer, buffer + sizeof buffer, value).ptr;
    out.append(buffer, end);
}
void AppendText(std::string& out, float value) {
    char buffer[32];
    auto end = std::to_chars(buffer, buffer + sizeof buffer, value).ptr;
    out.append(buffer, end);
}
}

}
