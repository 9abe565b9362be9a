// A clock that stands still while the server is off. A shared server may be off for days: players don't lose
// what they rent by the hour meanwhile, and don't count as away.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

// Seconds that went by while players could be here. Their own server counts as always there.
std::int64_t UsableTime(Visit& visit);
std::int64_t OffSince(Visit& visit, std::int64_t at); // for how many seconds the server was off since then
void CountUsableTime(Store& store);                   // call it each minute

}
