// How far a match of two players is: whose turn it is, what both have scored, and when it is over. All of it
// follows from the pins that have fallen. In each round, the first player throws until the round is finished,
// then the second one. After a tie, both play the last round again.
#pragma once
#include "common/rules/ScoreKeeper.h"
#include "engine/base/Fields.h"

#include <array>

namespace game {

struct MatchStep {
    int replayCount = 0; // how often the last round was played again after a tie
    int roundIndex = 1, throwIndex = 1;
    int player = 0; // 0 or 1
    bool operator==(const MatchStep&) const = default;
    FIELDS(replayCount, roundIndex, throwIndex, player)
};

// A mask of the pins that stand before this throw: what earlier ones of its round have left, or a new rack.
int StandingPins(const BowlingScoreKeeper& scores, int round, int throwIndex);

class MatchProgress {
public:
    explicit MatchProgress(int rounds) : scores{BowlingScoreKeeper(rounds), BowlingScoreKeeper(rounds)} {}

    const MatchStep& Now() const { return now; } // the throw that comes next
    int StandingPins() const {
        return game::StandingPins(Scores(now.player), now.roundIndex, now.throwIndex);
    }
    void Score(int fallen); // notes the result of that throw, a mask of pins, and goes on to the next one
    bool IsOver() const { return isOver; }
    const BowlingScoreKeeper& Scores(int player) const { return scores[player]; }

private:
    bool IsDecided() const;
    void ReplayLastRound();

    MatchStep now;
    std::array<BowlingScoreKeeper, 2> scores;
    bool isOver = false;
};

}
