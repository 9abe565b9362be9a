// Routes about tournaments, which TournamentDataKeeper keeps.
#pragma once
#include "game/api/NetworkManager.h"

namespace game::NetworkManager {

IRequest* GetTournamentInfo(Callback<> callback);
// `expectsFree`: the player was told that it costs nothing. The server then refuses if it does.
IRequest* EnterTournamentRequest(bool expectsFree, Callback<> callback);
// The player has watched a video to go on from the same stage after a defeat.
IRequest* RestoreTournamentProgress(Callback<> callback);

}
