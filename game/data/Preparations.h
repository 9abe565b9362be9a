// Reads and deletes files for the sign-in on another thread, while the game goes on.
#pragma once
#include "engine/scene/Task.h"

namespace game {

engine::Task ReleaseInBackground(); // does the same as GameResManager::ReleaseResourceToDisk
engine::Task ReadTablesAhead();     // reads tables and levels, so that the next LoadGameData is short
// Raises LoadResourceLength with the size of what has been loaded: a file's name, or "Json" for all tables.
void TellLoadedLength(const std::string& name);

}
