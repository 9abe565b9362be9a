// Rankings and the ladder season.
#pragma once
#include "game/api/NetworkManager.h"

#include <cstdint>

namespace game {

namespace NetworkManager {

IRequest* GetRankDataRequest(Callback<> callback);
IRequest* GetSeasonInfo(Callback<std::int64_t> callback); // the seconds until it ends

}

}
