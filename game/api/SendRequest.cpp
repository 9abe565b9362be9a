#include "game/api/SendRequest.h"

#include "game/data/Sync.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Answering.h"

namespace game::NetworkManager {

const RequestPlayer& PlayerHeader() { return Module<UserInfoKeeper>::Instance()->playerIdInfo(); }

void BeginAnswer() {
    if (UserInfoKeeper* player = Module<UserInfoKeeper>::Instance()) player->justGot.clear();
}

bool IsLost(EErrorCode code) {
    return code == EErrorCode::NetworkError || code == EErrorCode::RequestTimeout ||
           code == EErrorCode::DeserializeFailed || code == EErrorCode::Unknow;
}

void CheckBelongings(const Route& route, EErrorCode code) {
    if (route.type == ERequestType::HaltByUser || route.key == kSyncData) return;
    if (IsLost(code) || Sync::HasHappenedSince(Session::answered)) Sync::Ask();
}

IRequest* Release(const Route& route, IGameRequest& request) {
    request.RequestType(route.type).RequestInterval(route.interval).RequestTimeout(route.timeout);
    if (route.isUntiring) request.Untiring();
    if (!route.throwData.empty()) request.AppendThrowData(route.throwData);
    request.isCasual = route.isCasual;
    return request.SendRequest();
}

}
