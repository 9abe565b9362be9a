// Matches in progress, stored so that a restarted server can resume them.
#pragma once
#include "server/store/Database.h"
#include "server/store/Lobby.h"

namespace game::server::KeptMatches {

struct Match {
    MatchPlan plan;
    std::vector<std::string> turns; // the latest record of each turn
};

void Keep(Database& database, const MatchPlan& plan);
void KeepTurn(Database& database, const std::string& match, int turn, const std::string& record);
void Forget(Database& database, const std::string& match);
std::vector<Match> All(Database& database);

}
