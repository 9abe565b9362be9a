/*
 * Moves a match on by one throw at a time, with now telling whose round and throw a result belongs
 * to. Score stores the mask first, then asks the keeper whether the round goes on, since that
 * depends on this throw. A decided match leaves now at its last throw.
 */
#include "common/rules/MatchProgress.h"

#include "common/lane/ThrowRecords.h"

namespace game {

int StandingPins(const BowlingScoreKeeper& scores, int round, int throwIndex) {
    constexpr int kRack = (1 << kPinCount) - 1;
    int standing = kRack;
    for (int i = 1; i < throwIndex; i++) {
        standing &= ~scores.GetScoreMask(round, i);
        if (standing == 0) standing = kRack; // only in the last round, a throw follows then
    }
    return standing;
}

void MatchProgress::Score(int fallen) {
    BowlingScoreKeeper& mine = scores[now.player];
    mine.SetScoreMask(now.roundIndex, now.throwIndex, fallen);
    if (!mine.IsRoundFinish(now.roundIndex)) {
        now.throwIndex++;
        return;
    }
    // IsDecided reads now, so this has to come before player and round move on.
    if (IsDecided()) {
        isOver = true;
        return;
    }
    now.throwIndex = 1;
    if (now.player == 0) {
        now.player = 1;
        return;
    }
    now.player = 0;
    if (now.roundIndex < mine.totalRound())
        now.roundIndex++;
    else
        ReplayLastRound();
}

// Asked when a player has finished a round.
bool MatchProgress::IsDecided() const {
    const bool isLastTurn = now.player == 1 && now.roundIndex == scores[1].totalRound();
    return isLastTurn && scores[0].totalScore() != scores[1].totalScore();
}

void MatchProgress::ReplayLastRound() {
    // A replay repeats round, throw and player, so only this count makes its steps differ from the
    // earlier ones.
    now.replayCount++;
    for (BowlingScoreKeeper& keeper : scores) {
        keeper.ClearLastRound();
        // It asks for all earlier throws again.
        for (int round = 1; round < keeper.totalRound(); round++)
            for (int i : {1, 2})
                if (keeper.GetThrowScore(round, i) >= 0)
                    keeper.SetScoreMask(round, i, keeper.GetScoreMask(round, i));
    }
}

}
