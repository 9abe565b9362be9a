// Matches that are being played, as a server that was stopped finds them again.
#pragma once
#include "server/store/Database.h"
#include "server/store/Lobby.h"

namespace game::server::KeptMatches {

struct Match {
    MatchPlan plan;
    std::vector<std::string> turns; // what KeepTurn was given last for each
};

void Keep(Database& database, const MatchPlan& plan);
void KeepTurn(Database& database, const std::string& match, int turn, const std::string& record);
void Forget(Database& database, const std::string& match);
std::vector<Match> All(Database& database);

}
