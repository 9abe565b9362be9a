#include "game/api/SendRequest.h"

#include "game/api/AccountRoutes.h"
#include "game/data/Sync.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Answering.h"

namespace game::NetworkManager {

const RequestPlayer& PlayerHeader() { return Module<UserInfoKeeper>::Instance()->playerIdInfo(); }

bool IsLost(EErrorCode code) {
    return code == EErrorCode::NetworkError || code == EErrorCode::RequestTimeout ||
           code == EErrorCode::DeserializeFailed || code == EErrorCode::Unknow;
}

void CheckBelongings(const Route& route, EErrorCode code) {
    if (route.type == ERequestType::HaltByUser || std::string_view(route.key) == kSyncData) return;
    if (IsLost(code) || Sync::HasHappenedSince(Session::Answering::Number())) Sync::Ask();
}

namespace {
std::vector<LostAnswer> lostAnswers;
std::function<void()> tellOfLost;
}

void AskLater(const LostAnswer& lost) {
    constexpr std::size_t kMost = 5; // as the server keeps
    if (lostAnswers.size() == kMost) lostAnswers.erase(lostAnswers.begin());
    lostAnswers.push_back(lost);
}

void KeepLost(const Route& route, std::function<void(const LostAnswer&)> ask) {
    const int number = Session::Answering::Number();
    std::erase_if(lostAnswers, [=](const LostAnswer& lost) { return lost.number == number; });
    if (!number || !Session::Answering::Current()->isLost) return;
    if (route.isCasual || route.type != ERequestType::Once) return;
    if (!Module<UserInfoKeeper>::Instance() || Session::token.empty()) return;
    AskLater({number, Session::token, PlayerMark(), std::move(ask)});
}

void AskAs(const LostAnswer& lost, IGameRequest& request) {
    request.SetNumber(lost.number);
    request.IfLeft([lost] { AskLater(lost); });
    request.SetRequestHeader(kTokenHeader, lost.token).SendRequest();
}

void TakeLost() {
    Sync::Ask(); // what has been got was there already
    if (tellOfLost) tellOfLost();
}

void AskForLost(std::function<void()> tell) {
    tellOfLost = std::move(tell);
    for (const LostAnswer& lost : std::exchange(lostAnswers, {}))
        if (lost.player == PlayerMark() && lost.token != Session::token) lost.ask(lost);
}

IRequest* Release(const Route& route, IGameRequest& request) {
    request.RequestType(route.type).RequestInterval(route.interval).RequestTimeout(route.timeout);
    if (route.isUntiring) request.Untiring();
    if (!route.throwData.empty()) request.AppendThrowData(route.throwData);
    request.isCasual = route.isCasual;
    return request.SendRequest();
}

}
