// Matches in progress, stored so that a restarted server can resume them.
#pragma once
#include "server/store/Database.h"
#include "server/store/Lobby.h"

namespace game::server::KeptMatches {

// In memory, each match keeps the latest records of throws for which there is room, however many matches
// there are. Games show a throw without one, too.
template <class Turns, class Record> void ForgetRecords(Turns& turns, Record record, std::size_t matches) {
    constexpr std::size_t kRoom = 64 << 20;
    std::size_t left = kRoom / std::max<std::size_t>(matches, 1);
    for (auto turn = turns.rbegin(); turn != turns.rend(); ++turn) {
        std::string& text = record(*turn);
        if (text.size() > left) std::string().swap(text);
        left -= text.size();
    }
}

void Keep(Database& database, const MatchPlan& plan);
void KeepTurn(Database& database, const std::string& match, int turn, const std::string& record);
std::size_t CountTurns(Database& database, const std::string& match);
bool IsKept(Database& database, const std::string& match);
bool Forget(Database& database, const std::string& match); // false: it was forgotten before
std::vector<MatchPlan> All(Database& database);
std::vector<std::string> TurnsOf(Database& database, const std::string& match); // the latest record of each

}
