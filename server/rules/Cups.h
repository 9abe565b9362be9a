// Cups: up to four matches in a row. A lost match ends the run, unless a video saves it, once.
#pragma once
#include "common/records/RewardRecords.h"
#include "common/records/TournamentRecords.h"
#include "common/tables/MatchTables.h"
#include "server/store/Visit.h"

namespace game::server {

// Opponents in a cup are always at the same stage.
struct CupMatch {
    int cup = 0; // a TournamentConfigData id; 0: none
    EStage stage{};
    bool operator==(const CupMatch&) const = default;
};
// The next match of this run. None when the run is over, or isn't the player's current one.
CupMatch NextCupMatch(Visit& visit, PlayerId player, const std::string& run);

std::vector<RewardItem> SettleCupMatch(Visit& visit, bool hasWon); // of the next match; returns its rewards

// Brings a sparring partner to this stage without matches. Returns the id of its run.
std::string JoinCup(Visit& visit, PlayerId player, CupMatch match);

// Delivers an entry bought with real money: enters the player, or makes the next entry free.
std::optional<TournamentInfo> DeliverCupEntry(Visit& visit, int product); // an IdentifierData id

}
