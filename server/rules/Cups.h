// Cups: up to four matches in a row. Who loses one is out, unless a video saves the run, once.
#pragma once
#include "common/records/RewardRecords.h"
#include "common/records/TournamentRecords.h"
#include "common/tables/MatchTables.h"
#include "server/store/Visit.h"

namespace game::server {

// A match of a cup is played by two who have come as far.
struct CupMatch {
    int cup = 0; // a TournamentConfigData id; 0: none
    EStage stage{};
    bool operator==(const CupMatch&) const = default;
};
// What a player's run needs next. None when it is another run, or over.
CupMatch NextCupMatch(Visit& visit, PlayerId player, const std::string& run);

std::vector<RewardItem> SettleCupMatch(Visit& visit, bool hasWon); // the player's next one

// Somebody to meet comes as far without a match, for the run that is returned.
std::string JoinCup(Visit& visit, PlayerId player, CupMatch match);

// What was paid with real money: the player is in, or will be without a fee next time.
std::optional<TournamentInfo> DeliverCupEntry(Visit& visit, int product); // an IdentifierData id

}
