// Rankings and the ladder season.
#pragma once
#include "game/api/NetworkManager.h"

#include <cstdint>

namespace game {

namespace NetworkManager {

IRequest* GetRankDataRequest(Callback<> callback);
IRequest* GetSeasonInfo(Callback<std::int64_t> callback); // the seconds until it ends
IRequest* GetSeasonResult(); // sent by itself when the season is another one than at the sign-in

}

}
