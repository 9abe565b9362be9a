// Whole files. Failures are values; the caller knows whether they matter.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// Nothing when it is missing, unreadable or larger than `limit`.
std::optional<std::string> ReadFile(const std::filesystem::path& path, std::size_t limit = 256 << 20);

enum class Keep {
    Always, // synced to the disk before the call returns
    Copy,   // not synced: quicker, but a power cut may leave the file empty
};

// Replaces the file in one step, so that a crash leaves the old or the new one, never a part. Missing folders
// are made. False: the old file stands, and the reason is in the log and in `why`.
bool WriteFile(const std::filesystem::path& path, std::string_view data, Keep keep = Keep::Always,
               std::error_code* why = nullptr);
// Deletes temporary files of a program that was killed. Only while nobody else writes in this folder.
void RemoveUnfinished(const std::filesystem::path& folder);

}
