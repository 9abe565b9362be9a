// Tournaments.
#pragma once
#include "game/api/NetworkManager.h"

namespace game {

namespace NetworkManager {

IRequest* GetTournamentInfo(Callback<> callback);
IRequest* EnterTournamentRequest(bool expectsFree, Callback<> callback); // refused if it isn't
IRequest* RestoreTournamentProgress(Callback<> callback);

}

}
