// Identities, by which the database finds a player's account: those of devices, and of players at another
// service. Each belongs to one account.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

std::string DeviceIdentity(const Visit& visit, const std::string& deviceId);
std::string OutsideIdentity(const std::string& id);

PlayerId FindByIdentity(Visit& visit, const std::string& identity); // 0: nobody
// False: the identity has an account, and keeps it.
bool Bind(Visit& visit, const std::string& identity, PlayerId player);
// From now on, only a game with this device id signs in to the player's account. Throws if the id has one.
void BindToDevice(Visit& visit, PlayerId player, const std::string& deviceId);

}
