// Routes about rankings, and about the season of the ladder.
#pragma once
#include "game/api/NetworkManager.h"

#include <cstdint>

namespace game::NetworkManager {

IRequest* GetRankDataRequest(Callback<> callback);
// Calls back with the seconds until the season ends. If a new one has begun since the sign-in, also asks
// for the result of the last one.
IRequest* GetSeasonInfo(Callback<std::int64_t> callback);
IRequest* GetSeasonResult();

}
