#include "game/api/SendRequest.h"

#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

const RequestPlayer& PlayerHeader() { return Module<UserInfoKeeper>::Instance()->playerIdInfo(); }

IRequest* Release(const Route& route, IGameRequest& request) {
    request.RequestType(route.type).RequestInterval(route.interval).RequestTimeout(route.timeout);
    if (route.isUntiring) request.Untiring();
    if (!route.throwData.empty()) request.AppendThrowData(route.throwData);
    return request.SendRequest();
}

}
