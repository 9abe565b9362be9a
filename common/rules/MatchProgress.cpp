#include "common/rules/MatchProgress.h"

#include "common/lane/ThrowRecords.h"

namespace game {

int StandingPins(const BowlingScoreKeeper& scores, int round, int throwIndex) {
    constexpr int kRack = (1 << kPinCount) - 1;
    int standing = kRack;
    for (int i = 1; i < throwIndex; i++) {
        standing &= ~scores.GetScoreMask(round, i);
        if (!standing) standing = kRack;
    }
    return standing;
}

void MatchProgress::Score(int fallen) {
    BowlingScoreKeeper& mine = scores[std::size_t(now.player)];
    mine.SetScoreMask(now.roundIndex, now.throwIndex, fallen);
    if (!mine.IsRoundFinish(now.roundIndex)) {
        now.throwIndex++;
        return;
    }
    if (now.player == 1 && now.roundIndex == mine.totalRound() &&
        scores[0].totalScore() != scores[1].totalScore()) {
        isOver = true;
        return;
    }
    now.throwIndex = 1;
    now.player = 1 - now.player;
    if (now.player == 1) return;
    if (now.roundIndex < mine.totalRound())
        now.roundIndex++;
    else
        ReplayLastRound();
}

void MatchProgress::ReplayLastRound() {
    now.replayCount++;
    for (BowlingScoreKeeper& keeper : scores) {
        keeper.ClearLastRound();
        for (int round = 1; round < keeper.totalRound(); round++)
            for (int i : {1, 2})
                if (keeper.GetThrowScore(round, i) >= 0)
                    keeper.SetScoreMask(round, i, keeper.GetScoreMask(round, i));
    }
}

}
