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

// Lines may repeat what strangers have sent, and terminals obey control characters, also those of two bytes.
std::string WithoutControls(std::string line) {
    for (std::size_t i = 0; i < line.size(); i++) {
        const auto byte = static_cast<unsigned char>(line[i]);
        const bool isSecond = i > 0 && line[i - 1] == '\xc2' && byte >= 0x80 && byte < 0xa0;
        if (isSecond) line[i - 1] = '?';
        if (isSecond || byte == 0x7f || (byte < 0x20 && byte != '\n' && byte != '\t')) line[i] = '?';
    }
    return line;
}
}

void SetLogSink(LogSink sink) { Set(currentSink, std::move(sink)); }
void SetLogWatch(LogSink watch) { Set(currentWatch, std::move(watch)); }

void WriteLog(LogLevel level, const std::string& text) {
    const std::string line = WithoutControls(text);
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
