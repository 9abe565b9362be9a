#include "game/data/Sync.h"

#include "game/api/AccountRoutes.h"
#include "game/core/state/GameState.h"
#include "game/net/Answering.h"
#include "game/net/IRequest.h"
#include "game/net/Session.h"

namespace game::Sync {

namespace {
// The numbers of the last requests whose answers have told how much money there is, and all that there is.
// Requests are numbered on over sign-ins and servers.
int moneyToldBy = 0, allToldBy = 0;
engine::Handle<IRequest> asking;
}

void Ask() {
    if (Session::token.empty() || IsInMatch()) return;
    if (asking) asking->Abort(); // its answer may be from before the last change
    asking = engine::Handle<IRequest>(NetworkManager::SyncDataRequest());
}

void Renew() {
    if (asking && asking->Requesting()) Ask();
}

void Done() { allToldBy = Session::Answering::Number(); }

bool NoteMoneyAnswer() {
    int number = Session::Answering::Number();
    if (number == 0) number = Session::NewNumber(); // no answer to a request, so that it is new
    if (moneyToldBy && Session::IsBefore(number, moneyToldBy)) {
        Ask();
        return false;
    }
    moneyToldBy = number;
    return true;
}

bool HasHappenedSince(int request) { return request && allToldBy && Session::IsBefore(request, allToldBy); }

}
