// Tournaments.
#pragma once
#include "game/api/NetworkManager.h"

namespace game {

namespace NetworkManager {

IRequest* GetTournamentInfo(Callback<> callback);
IRequest* EnterTournamentRequest(Callback<> callback);
IRequest* RestoreTournamentProgress(Callback<> callback);

}

}
