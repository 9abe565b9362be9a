// A shared server may be off for days. Players don't lose what runs by the hour meanwhile, and aren't away.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

// Seconds that went by while players could be here; their own server counts as always there.
std::int64_t UsableTime(Visit& visit);
std::int64_t OffSince(Visit& visit, std::int64_t at); // in seconds
void CountUsableTime(Store& store);                   // each minute

}
