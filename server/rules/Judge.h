// Whether what a game tells can have happened. Nothing is thrown again here, and honest throws pass with room
// to spare: a cheat that nobody notices is better than a player accused.
#pragma once
#include "server/rules/MatchLane.h"
#include "server/store/ServerTables.h"

#include <span>

namespace game::server {

struct ToldThrow {
    ThrowParam thrown;
    XVector3 from;
    float releaseTime = 0;
    int standing = 0, pinStatus = 0; // masks: before it, and what fell
    std::string_view record;         // as it travels
};

constexpr std::size_t kLongestRecord = 90'000; // bytes, three times that of a throw that fells all; games
                                               // read no more values

// By a player who owns these things. Null when it can be; else what can't, for the log.
const char* FindFault(const ToldThrow& told, const ServerTables& tables, std::span<const EquipItem> owned,
                      const MatchLane& lane);
const char* FindFault(const PlaybackData& record, const ToldThrow& told, const ServerTables& tables,
                      std::span<const EquipItem> owned, const MatchLane& lane); // without reading it

enum class Scoring {
    Frames,  // ten-pin
    Domino,  // a field of pins each round, with one throw
    Strikes, // one point each, for as long as they go on
};
// The most that a play can give in so many seconds, from its first throw to its result.
int MostScore(Scoring scoring, int rounds, double seconds);

}
