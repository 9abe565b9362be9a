// Where the game's files and the player's are. Found at the first question, from any thread.
#pragma once
#include <filesystem>

namespace engine::Assets {

// Read-only: $LANECREST_ASSETS, or `assets` beside or above the program, or as installed.
const std::filesystem::path& PackageFolder();
// For downloads and saved data: $LANECREST_DATA, or else the player's data folder.
const std::filesystem::path& WritableFolder();
// Empty, or the player's data folder if nothing can be written there: WritableFolder is a temporary one then.
const std::filesystem::path& UnwritableFolder();
// The part of SetFolders that concerns them: before any thread asks.
void UseFolders(const std::filesystem::path& package, const std::filesystem::path& writable);

}
