/*
 * Keeps the throws of one player and works out round scores, statuses and the total from them.
 * SetScoreMask stores a mask through Note, then has StatusAfter judge the throw. The masks lie in
 * fixed places in `throws`, while `order` says in which sequence they count, and GetRoundScore
 * finds the bonus of strikes and spares by walking on in `order`. Scores are worked out anew at
 * each call, but a status is stored when its throw is first noted.
 */
#include "common/rules/ScoreKeeper.h"

#include "common/lane/ThrowUtil.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace game {

BowlingScoreKeeper::BowlingScoreKeeper(int round) : statuses(round), throws(2 * round + 1) {}

void BowlingScoreKeeper::ClearScore() { *this = BowlingScoreKeeper(totalRound()); }

std::size_t BowlingScoreKeeper::Slot(int roundIndex, int throwIndex) const {
    const int throwsInRound = roundIndex == totalRound() ? 3 : 2;
    if (throwIndex < 1 || throwIndex > throwsInRound)
        throw engine::Fault(engine::Concat("no throw ", throwIndex, " in round ", roundIndex));
    // With 10 rounds, throw 3 of round 10 gets 2 * 9 + 3 - 1 = 20, the last of 21 places.
    return 2 * RoundSlot(roundIndex) + throwIndex - 1;
}

std::size_t BowlingScoreKeeper::RoundSlot(int roundIndex) const {
    if (roundIndex < 1 || roundIndex > totalRound())
        throw engine::Fault(engine::Concat("no round ", roundIndex));
    return roundIndex - 1;
}

int BowlingScoreKeeper::GetThrowScore(int roundIndex, int throwIndex) const {
    const std::optional<int>& mask = throws[Slot(roundIndex, throwIndex)].mask;
    return mask ? GameUtil::GetScore(*mask) : -1;
}
int BowlingScoreKeeper::GetScoreMask(int roundIndex, int throwIndex) const {
    return throws[Slot(roundIndex, throwIndex)].mask.value_or(0);
}
ERoundStatus BowlingScoreKeeper::GetRoundStatus(int roundIndex) const {
    return statuses[RoundSlot(roundIndex)];
}

ERoundStatus BowlingScoreKeeper::SetScoreMask(int roundIndex, int throwIndex, int scoreMask) {
    // This has to come first: the score in the log and StatusAfter both read the mask that it
    // stores.
    Note({roundIndex, throwIndex}, scoreMask);
    engine::LogInfo(engine::Format("Set score [{0}/{1}] to {2}, mask {3}", roundIndex, throwIndex,
                                   GetThrowScore(roundIndex, throwIndex), scoreMask));
    Throw& thrown = throws[Slot(roundIndex, throwIndex)];
    ERoundStatus& status = statuses[RoundSlot(roundIndex)];
    if (!thrown.hasStatus) status = StatusAfter(roundIndex, throwIndex);
    thrown.hasStatus = true;
    return status;
}

void BowlingScoreKeeper::Note(ThrowScoreInfo thrown, int scoreMask) {
    throws[Slot(thrown.roundIndex, thrown.throwIndex)].mask = scoreMask;
    // A throw has at most one entry, or its pins would be added twice.
    std::erase(order, thrown);
    order.push_back(thrown);
}

ERoundStatus BowlingScoreKeeper::StatusAfter(int roundIndex, int throwIndex) const {
    using enum ERoundStatus;
    const int score = GetThrowScore(roundIndex, throwIndex);
    const int first = GetThrowScore(roundIndex, 1);
    if (throwIndex == 1) return score == kPinCount ? Strike : Score;
    if (throwIndex == 2) {
        // After a strike, a throw of 0 also makes a sum of 10, but is no spare: hence the test for
        // at least one pin.
        if (score >= 1 && first + score == kPinCount) return Spare;
        // Only in the last round, a throw follows a strike.
        if (first + score == 2 * kPinCount) return Strike;
        return first == kPinCount ? Score : Miss;
    }
    // This is still the status after the second throw, since SetScoreMask stores the new one only
    // when this method returns.
    const ERoundStatus before = GetRoundStatus(roundIndex);
    const bool isRackNew = before == Strike || before == Spare;
    if (isRackNew) return score == kPinCount ? Strike : Score;
    // The second throw left pins standing after a strike: 10, 4, 6 ends in Spare, and 10, 4, 3 in
    // Miss.
    const int second = GetThrowScore(roundIndex, 2);
    return score == kPinCount || second + score == kPinCount ? Spare : Miss;
}

int BowlingScoreKeeper::GetRoundScore(int roundIndex) const {
    const bool isLast = RoundSlot(roundIndex) + 1 == statuses.size();
    const auto pinsOf = [this](auto& thrown) { return GetThrowScore(thrown.roundIndex, thrown.throwIndex); };
    int score = -1;
    for (std::size_t i = 0; i < order.size(); i++) {
        if (order[i].roundIndex != roundIndex) continue;
        // The first throw found lifts the score from -1 to 0 before its pins are added.
        score = std::max(score, 0) + pinsOf(order[i]);
        if (isLast || score < kPinCount) continue;
        const bool isStrike = order[i].throwIndex == 1;
        // A strike followed by 3 and 4 makes 17; 6 and 4 followed by 5 make 15. The bonus may come
        // from more than one later round.
        const std::size_t lastBonus = i + (isStrike ? 2 : 1);
        score = kPinCount;
        for (std::size_t k = i + 1; k < order.size() && k <= lastBonus; k++) score += pinsOf(order[k]);
    }
    return score;
}

// Up to the first round without a throw.
int BowlingScoreKeeper::totalScore() const {
    int total = 0;
    for (int round = 1; round <= totalRound(); round++) {
        const int score = GetRoundScore(round);
        if (score < 0) break;
        total += score;
    }
    return total;
}

bool BowlingScoreKeeper::IsRoundFinish(int roundIndex) const {
    const int first = GetThrowScore(roundIndex, 1), second = GetThrowScore(roundIndex, 2);
    if (roundIndex < totalRound()) return first >= kPinCount || second >= 0;
    // After a strike alone this is 10 - 1 = 9 and so false, but the round stays open because
    // `second` is still negative.
    const bool hasThird = first + second >= kPinCount; // after a strike or spare
    return GetThrowScore(roundIndex, 3) >= 0 || (second >= 0 && !hasThird);
}

int BowlingScoreKeeper::GetMaxReachableScore() const {
    BowlingScoreKeeper best = *this;
    for (int round = 1; round <= totalRound(); round++) {
        while (!best.IsRoundFinish(round)) {
            int throwIndex = 1, fallen = 0;
            for (; best.GetThrowScore(round, throwIndex) >= 0; throwIndex++)
                fallen += best.GetThrowScore(round, throwIndex);
            // In the last round, a strike and a 4 make 14 fallen pins, so that 6 are standing and
            // the mask is 63.
            const int standing = kPinCount - fallen % kPinCount; // all ten after a strike or spare
            // Note is enough on the copy, as totalScore reads no status.
            best.Note({round, throwIndex}, (1 << standing) - 1);
        }
    }
    return best.totalScore();
}

void BowlingScoreKeeper::ClearLastRound() {
    for (int i : {1, 2, 3}) throws[Slot(totalRound(), i)] = {};
    // Without this, throws that are noted once more would leave their round at None.
    for (Throw& each : throws) each.hasStatus = false;
    order.clear();
    std::ranges::fill(statuses, ERoundStatus::None);
}

}
