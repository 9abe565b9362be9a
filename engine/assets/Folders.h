// Where the game's files and the player's are. Found at the first question, from any thread.
#pragma once
#include <filesystem>

namespace engine::Assets {

// Read-only: $LANECREST_ASSETS, or `assets` beside or above the program, or as installed.
const std::filesystem::path& PackageFolder();
// For downloads and saved data: $LANECREST_DATA, or else the player's data folder.
const std::filesystem::path& WritableFolder();
// The player's data folder if nothing can be written there: then WritableFolder is a temporary one. Otherwise
// this is empty.
const std::filesystem::path& UnwritableFolder();
// The part of SetFolders that concerns them.
void UseFolders(const std::filesystem::path& package, const std::filesystem::path& writable);

}
