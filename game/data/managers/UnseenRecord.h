// The rewards that the player has got, but may not have seen yet. They are kept as a setting: if the game
// ends before it has shown them, the next start does. The game saves its settings now and then.
#pragma once
#include "common/records/CommonRecords.h"

namespace game::UnseenRecord {

void Note(const std::vector<RewardItem>& got); // adds them
std::vector<RewardItem> Read();
void Clear(); // all have been shown

}
