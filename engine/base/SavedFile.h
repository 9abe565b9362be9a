#pragma once
#include <filesystem>
#include <optional>
#include <string>

namespace engine {

// Of what somebody would miss. Nothing when there is no such file, or one that is larger than `limit`.
// `fault` gets why it can't be read: it may be whole then, and must not be replaced.
std::optional<std::string> ReadSavedFile(const std::filesystem::path& path, std::error_code& fault,
                                         std::size_t limit = 256 << 20);

bool IsDiskFull(std::error_code why); // that something can't be written; or the user's share of it is

}
