// Checks whether what games report can be true: throws in matches, and scores elsewhere. Throws aren't
// simulated again, and honest ones pass with room to spare: better miss a cheat than accuse others.
#pragma once
#include "server/rules/MatchLane.h"
#include "server/store/ServerTables.h"

#include <span>

namespace game::server {

struct ToldThrow {
    ThrowParam thrown;
    XVector3 from;
    float releaseTime = 0, finishTime = 0; // seconds of the turn
    int standing = 0, pinStatus = 0;       // masks: the pins before the throw, and those that fell
    std::string_view record;               // of the ball and the pins on their way; encoded
};

// Bytes of a decoded record: three times those of a throw that fells all pins. Games read no more values.
constexpr std::size_t kLongestRecord = 90'000;

// What is wrong with the throw, for the log; null: it is plausible. `owned`: the thrower's equipment.
const char* FindFault(const ToldThrow& told, const ServerTables& tables, std::span<const EquipItem> owned,
                      const MatchLane& lane);
// The same for a record that is decoded already; `told.record` isn't read.
const char* FindFault(const PlaybackData& record, const ToldThrow& told, const ServerTables& tables,
                      std::span<const EquipItem> owned, const MatchLane& lane);

enum class Scoring {
    Frames,  // ten-pin
    Domino,  // a field of pins each round, with one throw
    Strikes, // one point each, for as long as they go on
};
// The highest score that is possible in so many seconds from the first throw to the result.
int MostScore(Scoring scoring, int rounds, double seconds);

}
