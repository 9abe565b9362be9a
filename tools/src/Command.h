// What tools do alike in a terminal: they read their options, and print what is logged.
#pragma once
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/platform/Offscreen.h"
#include "game/core/log/GameLog.h"

#include <algorithm>
#include <atomic>
#include <concepts>
#include <cstdio>
#include <span>

// An option, and what it sets. A bool is only switched on; all others take the next word.
struct Option {
    std::string_view name;
    std::function<void()> turnOn;                // null when there is a value
    std::function<bool(const char* value)> read; // false when it makes no sense

    Option(const char* name, std::function<void()> turnOn) : name(name), turnOn(std::move(turnOn)) {}
    Option(const char* name, std::function<bool(const char*)> read) : name(name), read(std::move(read)) {}
    Option(const char* name, bool& isOn) : Option(name, [&isOn] { isOn = true; }) {}
    Option(const char* name, std::string& text)
        : Option(name, [&text](const char* value) {
              text = value;
              return true;
          }) {}
    template <std::integral T> Option(const char* name, T& number, std::type_identity_t<T> least = 1)
        : Option(name, [&number, least](const char* value) {
              const std::optional<T> read = engine::ParseNumber<T>(value);
              if (!read || *read < least) return false;
              number = *read;
              return true;
          }) {}
    Option(const char* name, engine::Offscreen::Size& size)
        : Option(name, [&size](const char* value) {
              const auto read = engine::Offscreen::ParseSize(value);
              size = read.value_or(size);
              return read.has_value();
          }) {}
};

// False when the words make no sense. `others` gets those that belong to no option; when it is null, there
// may be none.
inline bool ReadOptions(std::span<char* const> words, const std::vector<Option>& options,
                        std::vector<std::string>* others = nullptr) {
    for (std::size_t i = 0; i < words.size(); i++) {
        const auto option = std::ranges::find(options, std::string_view(words[i]), &Option::name);
        if (option != options.end() && option->turnOn) {
            option->turnOn();
        } else if (option != options.end()) {
            i++;
            if (i == words.size() || !option->read(words[i])) return false;
        } else {
            if (!others || std::string_view(words[i]).starts_with("--")) return false;
            others->emplace_back(words[i]);
        }
    }
    return true;
}

// For words that weren't understood. Returns what the tool ends with.
inline int PrintHelp(const char* help, std::span<char* const> words) {
    const bool isAsked = std::ranges::count(words, std::string_view("--help")) > 0 ||
                         std::ranges::count(words, std::string_view("-h")) > 0;
    std::fputs(help, isAsked ? stdout : stderr);
    return isAsked ? 0 : 2;
}

// Set when an error is logged, once PrintLog has been called, and by tools that find a fault themselves.
inline std::atomic<bool> isFaulty = false;

inline void PrintEndOfLog(const std::string& prefix = "") { // of the game's, when it got stuck
    const std::vector<std::string> log = game::GameLog::GetLogContent();
    for (const std::string& line : std::span(log).last(std::min<std::size_t>(log.size(), 30)))
        std::fprintf(stderr, "%s%s\n", prefix.c_str(), line.c_str());
}

// From now on, prints what is logged at this level or above.
inline void PrintLog(engine::LogLevel least = engine::LogLevel::Error, const char* prefix = "") {
    engine::SetLogSink([=](engine::LogLevel level, const std::string& line) {
        if (level >= least) std::fprintf(stderr, "%s%s\n", prefix, line.c_str());
        if (level == engine::LogLevel::Error) isFaulty = true;
    });
}
