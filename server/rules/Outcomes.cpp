#include "server/rules/Outcomes.h"

namespace game::server {

namespace {

constexpr int kFewTurns = 4; // of both; leaving before them gives nobody a victory
bool IsLong(const MatchCourse& match) { return match.turns >= kFewTurns; }

// Nobody loses to somebody who was just as absent, nor because the server itself was off. But on a player's
// own server that would be a way to save the stake: closing the game.
bool IsCalledOff(const MatchCourse::Player& winner, const MatchCourse::Player& loser, bool isOwnServer) {
    const bool hadBoth = winner.hasBeenHere && loser.hasBeenHere;
    return hadBoth ? winner.isAway && loser.isAway : !isOwnServer;
}

}

MatchOutcome OutcomeOf(const MatchCourse& match, EMatchType type, bool isOwnServer) {
    using enum EMatchEndReason;
    if (!match.winner) return {};
    if (!match.IsEarly()) return {.winner = match.winner, .isEarned = IsLong(match)};
    const std::size_t won = std::size_t(*match.winner), lost = 1 - won;
    const MatchCourse::Player &winner = match.players[won], &loser = match.players[lost];
    if (IsCalledOff(winner, loser, isOwnServer)) return {};

    // Whoever leaves after waiting long for the other one isn't to blame.
    const bool hasLeft = match.loserBecause == PlayerLeave;
    const bool isExcused = hasLeft && winner.hasLetWait;
    MatchOutcome outcome;
    outcome.reason[lost] = match.loserBecause;
    outcome.reason[won] = hasLeft ? OpponentLeave : OpponentDisconnected;
    outcome.isAbsent[lost] = !loser.hasCome || (!IsLong(match) && !isExcused);
    outcome.isAbsent[won] = !winner.hasCome && winner.hasLetWait;
    if (isExcused || (!winner.hasCome && !loser.hasCome)) return outcome;

    // Nobody pays for a match without having come to it, and bets are lost only to who has played for them.
    const bool isWinnerIdle = !hasLeft && !match.hasThrows && (winner.isAway || winner.hasMissed);
    const bool hasPlayedForIt = type != EMatchType::BigWin || (winner.hasCome && !isWinnerIdle);
    outcome.winner = match.winner;
    outcome.isLost = loser.hasCome && hasPlayedForIt;
    outcome.isEarned = outcome.isLost && IsLong(match);
    return outcome;
}

}
