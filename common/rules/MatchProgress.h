// How far a match of two players is. Whose turn it is, and when it is over, follows from what has fallen.
#pragma once
#include "common/rules/ScoreKeeper.h"
#include "engine/base/Fields.h"

#include <array>

namespace game {

struct MatchStep {
    int replayCount = 0; // of the last round, after ties
    int roundIndex = 1, throwIndex = 1;
    int player = 0; // the first one begins each round
    bool operator==(const MatchStep&) const = default;
    FIELDS(replayCount, roundIndex, throwIndex, player)
};

// Before this throw, by what the earlier ones of its round have left; a mask.
int StandingPins(const BowlingScoreKeeper& scores, int round, int throwIndex);

class MatchProgress {
public:
    explicit MatchProgress(int rounds) : scores{BowlingScoreKeeper(rounds), BowlingScoreKeeper(rounds)} {}

    const MatchStep& Now() const { return now; }
    int StandingPins() const {
        return game::StandingPins(Scores(now.player), now.roundIndex, now.throwIndex);
    }
    void Score(int fallen); // by the throw of now; a mask
    bool IsOver() const { return isOver; }
    const BowlingScoreKeeper& Scores(int player) const { return scores[std::size_t(player)]; }

private:
    void ReplayLastRound();

    MatchStep now;
    std::array<BowlingScoreKeeper, 2> scores;
    bool isOver = false;
};

}
