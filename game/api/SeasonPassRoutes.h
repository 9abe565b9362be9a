// Routes about the season pass, or "token", which TokenManager keeps.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {
struct TokenAwardData;
struct TokenSingleData;
}

namespace game::NetworkManager {

IRequest* TokenRefreshRequest(Callback<> callback); // asks how far the player is
// Takes rewards that the player has reached. Calls back with what was in them.
IRequest* TokenAwardRequest(const std::vector<TokenAwardData>& awards,
                            Callback<std::vector<TokenSingleData>> callback);

}
