#pragma once
#include <filesystem>

// While it exists, no file below the folder can be written: the user's share of the disk is used up.
struct UsedUpDisk {
    explicit UsedUpDisk(const std::filesystem::path& folder);
    ~UsedUpDisk();
    UsedUpDisk(const UsedUpDisk&) = delete;
};
