#include "game/data/Sync.h"

#include "game/api/AccountRoutes.h"
#include "game/core/state/GameState.h"
#include "game/net/Answering.h"
#include "game/net/IRequest.h"
#include "game/net/Session.h"

namespace game::Sync {

namespace {
int balancesFrom = 0, allFrom = 0; // the numbers of the last requests that told them
engine::Handle<IRequest> asking;
}

void Ask() {
    if (Session::token.empty() || IsInMatch()) return;
    if (asking) asking->Abort(); // its answer may be older
    asking = engine::Handle<IRequest>(NetworkManager::SyncDataRequest());
}

void Renew() {
    if (asking && asking->Requesting()) Ask();
}

void Done() { allFrom = Session::Answering::Number(); }

bool IsOvertaken() {
    int number = Session::Answering::Number();
    if (!number) number = Session::NewNumber();
    if (balancesFrom && Session::IsBefore(number, balancesFrom)) {
        Ask();
        return true;
    }
    balancesFrom = number;
    return false;
}

bool HasHappenedSince(int request) { return request && allFrom && Session::IsBefore(request, allFrom); }

}
