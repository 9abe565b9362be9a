#include "engine/base/Log.h"

#include "engine/base/Text.h"
#include "engine/base/Typed.h"

#include <algorithm>
#include <cstdio>
#include <mutex>

namespace engine {

namespace {

std::mutex sinkMutex;
std::shared_ptr<const LogSink> currentSink, currentWatch; // null when there is none

void Set(std::shared_ptr<const LogSink>& place, LogSink sink) {
    std::lock_guard lock(sinkMutex);
    place = sink ? std::make_shared<const LogSink>(std::move(sink)) : nullptr;
}

const char* PrefixOf(LogLevel level) {
    switch (level) {
    case LogLevel::Info:
        return "";
    case LogLevel::Warning:
        return "warning: ";
    case LogLevel::Error:
        return "error: ";
    }
    return "";
}

// Whatever is logged may repeat what strangers have sent. In a terminal they could fill the screen, begin a
// line of their own, and give orders.
std::string AsOneLine(std::string_view text) {
    constexpr std::size_t kLongest = 500, kMostRead = 4 * kLongest;
    std::string line(text.substr(0, kMostRead));
    bool isAscii = true;
    for (char& letter : line) {
        const auto byte = static_cast<unsigned char>(letter);
        if (byte >= '\t' && byte <= '\r')
            letter = ' ';
        else if (byte < ' ' || byte == 0x7f)
            letter = '?';
        if (byte >= 0x80) isAscii = false;
    }
    if (!isAscii) {
        line = OneLine(line);
        for (const char* blank : {"\u00a0", "\u2001", "\u2002", "\u2003", "\u2007", "\u3000"})
            line = ReplaceAll(line, blank, " ");
    }
    const auto areBlank = [](char one, char next) { return one == ' ' && next == ' '; };
    line.erase(std::unique(line.begin(), line.end(), areBlank), line.end());
    const bool isWhole = line.size() <= kLongest && text.size() <= kMostRead;
    return isWhole ? line : Concat(FirstBytes(line, kLongest), "...");
}

}

void SetLogSink(LogSink sink) { Set(currentSink, std::move(sink)); }
void SetLogWatch(LogSink watch) { Set(currentWatch, std::move(watch)); }

void WriteLog(LogLevel level, const std::string& text) {
    const std::string line = AsOneLine(text);
    std::shared_ptr<const LogSink> sink, watch; // not called under the lock: they may log, too
    {
        std::lock_guard lock(sinkMutex);
        sink = currentSink;
        watch = currentWatch;
    }
    if (watch) (*watch)(level, line);
    if (sink)
        (*sink)(level, line);
    else
        std::fprintf(stderr, "%s%s\n", PrefixOf(level), line.c_str());
}

}
