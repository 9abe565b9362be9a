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
    Always, // it is on the disk when the call returns, whatever happens to the machine
    Copy,   // of something that is there anyway: quicker, but a power cut may leave it empty
};

// Replaces the file in one step, so that a crash leaves the old or the new one, never a part. Missing folders
// are made. False: the old file stands, and the reason is in the log and in `why`.
bool WriteFile(const std::filesystem::path& path, std::string_view data, Keep keep = Keep::Always,
               std::error_code* why = nullptr);
// What writing in this folder has left when the program was killed. Only while nobody else writes there.
void RemoveUnfinished(const std::filesystem::path& folder);

}
