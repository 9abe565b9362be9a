#include "server/rules/Identities.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"

namespace game::server {

// All servers on one machine hear the same device id from a game. It must open nothing on a server that
// others can reach, so the key of such a server is part of the identity.
std::string DeviceIdentity(const Visit& visit, const std::string& deviceId) {
    return "key " + Sha256Hex(engine::Concat(visit.store.keyPin, ' ', deviceId));
}

std::string OutsideIdentity(const std::string& id) { return "outside " + id; }

PlayerId FindByIdentity(Visit& visit, const std::string& identity) {
    return visit.store.database.Number("SELECT player FROM identity WHERE name = ?", {identity}).value_or(0);
}

bool Bind(Visit& visit, const std::string& identity, PlayerId player) {
    return visit.store.database.Run("INSERT OR IGNORE INTO identity VALUES (?, ?)", {identity, player}) > 0;
}

void BindToDevice(Visit& visit, PlayerId player, const std::string& deviceId) {
    visit.store.database.Run("DELETE FROM identity WHERE player = ?", {player});
    if (!Bind(visit, DeviceIdentity(visit, deviceId), player))
        throw engine::Fault("the device has another account");
}

}
