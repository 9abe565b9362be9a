#pragma once
#include <filesystem>

// While it exists, no file below the folder can be written: the user's share of the disk is used up. For the
// whole test program, UsedUpDisk.cpp replaces the system's functions that write.
struct UsedUpDisk {
    explicit UsedUpDisk(const std::filesystem::path& folder);
    ~UsedUpDisk();
    UsedUpDisk(const UsedUpDisk&) = delete;
};
