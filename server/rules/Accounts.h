// Accounts: who signs in with which.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

// From now on, only a game with this device id signs in to the player's account.
void BindToDevice(Visit& visit, PlayerId player, const std::string& deviceId);

}
