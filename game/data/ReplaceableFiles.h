// Which of the game's files a server may replace, and what it may send for them.
#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

namespace game {

struct FileKind {
    std::uint64_t mostBytes = 0;
    bool (*isUsable)(std::string_view data) = nullptr; // may be called on any thread
};

// By their names in the package. Whatever else a server lists, the game wouldn't read.
std::map<std::string, FileKind> ReplaceableFiles();

std::uint64_t PixelsOf(std::string_view atlas); // of a picture file

}
