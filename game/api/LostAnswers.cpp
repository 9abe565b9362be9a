#include "game/api/LostAnswers.h"

#include "game/api/SendRequest.h"
#include "game/data/Sync.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

namespace {
std::vector<LostAnswer> lostAnswers; // also after a restart
std::function<void()> tellOfLost;    // shows the player what one has brought
}

void NoteLost(const LostAnswer& lost) {
    constexpr std::size_t kMost = 5; // the server keeps no more
    if (lostAnswers.size() == kMost) lostAnswers.erase(lostAnswers.begin());
    lostAnswers.push_back(lost);
}

void NoteIfLost(const Route& route, std::function<void(const LostAnswer&)> ask) {
    const int number = Session::Answering::Number();
    std::erase_if(lostAnswers, [=](const LostAnswer& lost) { return lost.number == number; });
    if (!number || !Session::Answering::Current()->isLost) return;
    if (route.isCasual || route.type != ERequestType::Once) return;
    if (!Module<UserInfoKeeper>::Instance() || Session::token.empty()) return;
    NoteLost({number, Session::token, PlayerMark(), std::move(ask)});
}

void SendAgain(const LostAnswer& lost, IGameRequest& request) {
    request.SetNumber(lost.number);
    request.IfLeft([lost] { NoteLost(lost); });
    request.SetRequestHeader(kTokenHeader, lost.token).SendRequest();
}

void OnLostTaken() {
    Sync::Ask(); // the sign-in has told what the player has, and this answer was added to it
    if (tellOfLost) tellOfLost();
}

// Drops what another player has asked, or this one since the sign-in: Sync::Ask has told of that.
void AskForLost(std::function<void()> tell) {
    tellOfLost = std::move(tell);
    for (const LostAnswer& lost : std::exchange(lostAnswers, {}))
        if (lost.player == PlayerMark() && lost.token != Session::token) lost.ask(lost);
}

}
