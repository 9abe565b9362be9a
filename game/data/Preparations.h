// What signing in needs from the disk, made ready on another thread while frames go on.
#pragma once
#include "engine/scene/Task.h"

namespace game {

engine::Task ReleaseInBackground(); // GameResManager::ReleaseResourceToDisk
// Tables and levels, for the next GameDataHub::LoadGameData. What can't be read is left to that.
engine::Task ReadTablesAhead();
// Raises LoadResourceLength for what has been loaded: a file of the game, or "Json" for all tables.
void TellLoadedLength(const std::string& name);

}
