// Whole files. Failures are values; the caller knows whether they matter.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// Nothing when it is missing, unreadable or larger than `limit`.
std::optional<std::string> ReadFile(const std::filesystem::path& path, std::size_t limit = 256 << 20);

// Replaces the file in one step, so that a crash leaves the old or the new one, never a part. Missing folders
// are made. False: the old file stands, and the reason is in the log.
bool WriteFile(const std::filesystem::path& path, std::string_view data);

}
