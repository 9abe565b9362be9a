#include "game/api/SendRequest.h"

#include "game/data/Sync.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Answering.h"

namespace game::NetworkManager {

const RequestPlayer& PlayerHeader() { return Player().playerIdInfo(); }

bool IsUnclear(EErrorCode code) {
    return code == EErrorCode::NetworkError || code == EErrorCode::RequestTimeout ||
           code == EErrorCode::DeserializeFailed || code == EErrorCode::Unknow;
}

// An answer from before a sync may also have changed what that has told since.
void SyncIfUnsure(const Route& route, EErrorCode code) {
    if (route.type == ERequestType::HaltByUser || std::string_view(route.key) == kSyncData) return;
    if (IsUnclear(code) || Sync::HasHappenedSince(Session::Answering::Number())) Sync::Ask();
}

IRequest* SendBy(const Route& route, IGameRequest& request) {
    request.RequestType(route.type).RequestInterval(route.interval).RequestTimeout(route.timeout);
    if (route.isUntiring) request.Untiring();
    if (!route.throwData.empty()) request.AppendThrowData(route.throwData);
    request.isCasual = route.isCasual;
    return request.SendRequest();
}

}
