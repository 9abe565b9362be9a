// Plausibility checks of what clients report. Throws aren't simulated again, and honest ones pass with room
// to spare: an unnoticed cheat is better than an honest player accused.
#pragma once
#include "server/rules/MatchLane.h"
#include "server/store/ServerTables.h"

#include <span>

namespace game::server {

struct ToldThrow {
    ThrowParam thrown;
    XVector3 from;
    float releaseTime = 0, finishTime = 0;
    int standing = 0, pinStatus = 0; // masks: the pins before the throw, and those that fell
    std::string_view record;         // encoded
};

constexpr std::size_t kLongestRecord = 90'000; // bytes, three times that of a throw that fells all; games
                                               // read no more values

// `owned`: the thrower's equipment. Null when the throw is plausible; else the reason, for the log.
const char* FindFault(const ToldThrow& told, const ServerTables& tables, std::span<const EquipItem> owned,
                      const MatchLane& lane);
const char* FindFault(const PlaybackData& record, const ToldThrow& told, const ServerTables& tables,
                      std::span<const EquipItem> owned, const MatchLane& lane); // for a decoded record

enum class Scoring {
    Frames,  // ten-pin
    Domino,  // a field of pins each round, with one throw
    Strikes, // one point each, for as long as they go on
};
// The highest score that is possible in so many seconds, from the first throw to the result.
int MostScore(Scoring scoring, int rounds, double seconds);

}
