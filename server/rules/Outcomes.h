// How a match has ended: who wins, who pays, and who let the other one wait. The ladder, cups, bets and clubs
// all go by it.
#pragma once
#include "common/records/MatchFrames.h"
#include "server/store/Lobby.h"

namespace game::server {

constexpr int kMostTies = 10;           // after so many ties, nobody wins
constexpr double kBearableSeconds = 10; // that players have to wait for each other, before they may leave

struct MatchOutcome {
    std::optional<int> winner; // the seat; none: nobody wins, and both get their stakes back
    // Only with a winner, in one of three ways: both; lost but not earned; or neither.
    bool isEarned = true;                    // false: the winner only gets the own stake back
    bool isLost = true;                      // false: and so does the loser
    std::array<bool, 2> isAbsent{};          // hasn't come, or has left too early: see NotePresence
    std::array<EMatchEndReason, 2> reason{}; // as each is told
    std::array<bool, 2> isAway{}; // doesn't see the result, and is told by mail; the caller sets it
};
// However the match was played. By MatchCourse, each player `hasCome` who has asked for this match, and
// `hasBeenHere` who was connected at all since the server has started.
MatchOutcome OutcomeOf(const MatchCourse& match, EMatchType type, bool isOwnServer);

}
