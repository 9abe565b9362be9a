// Matches in progress, online and over HTTP, as they are saved to go on after a restart of the server.
#pragma once
#include "server/store/Database.h"
#include "server/store/Lobby.h"

namespace game::server::KeptMatches {

// `match`: its id, as MatchPlan has it.
void Keep(Database& database, const MatchPlan& plan);
bool IsKept(Database& database, const std::string& match);
// With its turns, in the transaction that also pays for it. False: it was forgotten before.
bool Forget(Database& database, const std::string& match);
std::vector<MatchPlan> All(Database& database); // forgets those that can't be read

void KeepTurn(Database& database, const std::string& match, int turn, const std::string& record);
std::size_t CountTurns(Database& database, const std::string& match);
std::vector<std::string> TurnsOf(Database& database, const std::string& match); // in their order

// Frees memory: with so many matches, each only has room for the records of its latest throws. Games can show
// a throw without. `recordOf`: gives a turn's record.
template <class Turns, class RecordOf>
void ForgetRecords(Turns& turns, RecordOf recordOf, std::size_t matches) {
    constexpr std::size_t kRoomForAll = 64 << 20; // bytes
    std::size_t left = kRoomForAll / std::max<std::size_t>(matches, 1);
    for (auto turn = turns.rbegin(); turn != turns.rend(); ++turn) {
        std::string& record = recordOf(*turn);
        if (record.size() > left) std::string().swap(record); // unlike clear, this gives the memory back
        left -= record.size();
    }
}

}
