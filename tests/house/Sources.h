// The project's own C++ files, for tests of how they are written.
#pragma once
#include "engine/base/Files.h"

#include <gmock/gmock.h>
#include <ranges>
#include <regex>

struct SourceFile {
    std::string name; // from the project's folder
    std::string text;
};

inline const std::vector<std::string> kAllCode{"engine", "common", "game", "server", "app", "tools", "tests"};

// All places in the text that fit, one after the other. The text and the pattern must outlive them.
inline auto Matches(const std::string& text, const std::regex& pattern) {
    return std::ranges::subrange(std::sregex_iterator(text.begin(), text.end(), pattern),
                                 std::sregex_iterator());
}
inline auto Matches(std::string&&, const std::regex&) = delete;

inline std::vector<SourceFile> SourcesOf(const std::vector<std::string>& folders) {
    const std::filesystem::path root = PROJECT_FOLDER;
    std::vector<SourceFile> sources;
    for (const std::string& folder : folders) {
        if (!std::filesystem::exists(root / folder)) continue;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(root / folder)) {
            const std::string name = entry.path().lexically_relative(root).string();
            if (name.ends_with(".h") || name.ends_with(".cpp"))
                sources.push_back({name, engine::ReadFile(entry.path()).value_or("")});
        }
    }
    return sources;
}
