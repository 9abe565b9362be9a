#include "game/api/NetworkManager.h"

#include "game/core/service/Module.h"

namespace game {

NetworkManager& NetworkManager::Current() { return *Module<NetworkManager>::Instance(); }

std::string NetworkManager::FindRoute(const std::string& route) const {
    const auto found = routeDict.find(route);
    if (found != routeDict.end()) return found->second;
    GameLog::LogError("Network", "Get url error", route);
    return {};
}

}
