// Unpacks zip files.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>

namespace engine {

struct UnzipOptions {
    std::string password = {};
    std::function<void(float)> progress = {}; // gets 0..1 after each entry
    std::uint64_t sizeLimit = 1 << 30;        // bytes of all unpacked files together
};

// False when there is no such file or, with the reason in the log, when it is damaged, encrypted otherwise,
// too large, or has an entry that would lie outside the folder. What was unpacked before that stays.
bool Unzip(const std::filesystem::path& file, const std::filesystem::path& folder,
           const UnzipOptions& options = {});

}
