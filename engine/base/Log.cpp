#include "engine/base/Log.h"

#include "engine/base/Text.h"
#include "engine/base/Typed.h"

#include <algorithm>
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

// Whatever is logged may repeat what strangers have sent. In a terminal they could fill the screen, begin a
// line of their own, and give orders.
std::string AsOneLine(std::string_view text) {
    constexpr std::size_t kLongest = 500, kMostRead = 4 * kLongest;
    std::string line(text.substr(0, kMostRead));
    bool isPlain = true;
    for (char& each : line) {
        if (each >= '\t' && each <= '\r') each = ' ';
        if ((each >= 0 && each < ' ') || each == 0x7f) each = '?';
        isPlain = isPlain && each >= 0;
    }
    if (!isPlain) {
        line = OneLine(line);
        for (const char* blank : {"\u00a0", "\u2001", "\u2002", "\u2003", "\u2007", "\u3000"})
            line = ReplaceAll(line, blank, " ");
    }
    const auto areBlank = [](char one, char next) { return one == ' ' && next == ' '; };
    line.erase(std::unique(line.begin(), line.end(), areBlank), line.end());
    if (line.size() <= kLongest && text.size() <= kMostRead) return line;
    std::size_t end = std::min(line.size(), kLongest);
    while (end > 0 && end < line.size() && (line[end] & 0xC0) == 0x80) end--; // inside a character
    return line.substr(0, end) + "...";
}
}

void SetLogSink(LogSink sink) { Set(currentSink, std::move(sink)); }
void SetLogWatch(LogSink watch) { Set(currentWatch, std::move(watch)); }

void WriteLog(LogLevel level, const std::string& text) {
    const std::string line = AsOneLine(text);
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
