// What the player has got and may not have seen yet, kept as a setting: if the game ends before, the next
// start shows it.
#pragma once
#include "common/records/CommonRecords.h"

namespace game::UnseenRecord {

void Note(const std::vector<RewardItem>& got);
std::vector<RewardItem> Read();
void Clear(); // nothing is left to show

}
