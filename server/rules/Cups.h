// Cups: runs of up to four matches, each with a prize. A lost match ends the run; a video can save it once.
#pragma once
#include "common/records/RewardRecords.h"
#include "common/records/TournamentRecords.h"
#include "common/tables/MatchTables.h"
#include "server/store/Visit.h"

namespace game::server {

// What two players must have in common to meet in a cup.
struct CupMatch {
    int cup = 0; // a TournamentConfigData id; 0: none
    EStage stage{};
    bool operator==(const CupMatch&) const = default;
};
// The next match of the run with this id. None when it is over, or isn't the player's present one.
CupMatch NextCupMatch(Visit& visit, PlayerId player, const std::string& run);

// The caller has played the next match of the run, which goes on until then. Gives and returns its prize.
std::vector<RewardItem> SettleCupMatch(Visit& visit, bool hasWon);

// Brings a sparring partner to this stage without matches. Returns the id of its run.
std::string JoinCup(Visit& visit, PlayerId player, CupMatch match);

// Delivers an entry bought with real money: enters the player, or makes the next entry free.
std::optional<TournamentInfo> DeliverCupEntry(Visit& visit, int product); // an IdentifierData id

}
