#pragma once
#include <filesystem>
#include <string_view>

namespace engine {

// As WriteFile with Keep::Always, and only this user may read it.
bool WriteSecretFile(const std::filesystem::path& path, std::string_view data);

}
