// Routes about the season pass, which TokenManager keeps.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {
struct TokenAwardData;
struct TokenSingleData;
}

namespace game::NetworkManager {

IRequest* TokenRefreshRequest(Callback<> callback);
IRequest* TokenAwardRequest(const std::vector<TokenAwardData>& awards,
                            Callback<std::vector<TokenSingleData>> callback);

}
