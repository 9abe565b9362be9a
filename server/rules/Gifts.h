// The gifts of coins that friends send each other every day.
#pragma once
#include "common/records/InviteRecords.h"
#include "server/store/Visit.h"

namespace game::server {

void DescribeGifts(Visit& visit, InviteData& data); // sets what the game shows of them
// The numbers of the players whose gifts wait for the caller.
std::vector<std::string> GiversTo(Visit& visit);

}
