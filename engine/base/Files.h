// Reads and writes whole files. Failures are values: the caller knows whether they matter.
#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// Nothing when the file is missing, unreadable or larger than `limit`.
std::optional<std::string> ReadFile(const std::filesystem::path& path, std::size_t limit = 256 << 20);
// The same for saved data. When the file is there but can't be read, `fault` gets the reason: it may be
// whole, and must not be replaced then. One above the limit counts as damaged, without a fault.
std::optional<std::string> ReadSavedFile(const std::filesystem::path& path, std::error_code& fault,
                                         std::size_t limit = 256 << 20);

enum class Sync {
    Now,   // the data is on the disk when the call returns
    Later, // quicker, but a power cut may leave the file empty
};

// Replaces the file in one step, so that a crash leaves the old or the new one, never a part. Missing folders
// are made. False: the old file stands, and the reason is in the log and in `why`.
bool WriteFile(const std::filesystem::path& path, std::string_view data, Sync sync = Sync::Now,
               std::error_code* why = nullptr);
// The same with Sync::Now, for a file that only this user may read.
bool WriteSecretFile(const std::filesystem::path& path, std::string_view data);
// Whether a write has failed because the disk is full, or the user's share of it.
bool IsDiskFull(std::error_code why);

// Deletes what programs that were killed have left half written. Only while nobody writes in this folder.
void RemoveUnfinished(const std::filesystem::path& folder);

}
