#include "common/rules/ScoreKeeper.h"

#include "common/lane/ThrowUtil.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace game {

namespace {
// Up to the first round without a score, which is -1.
int Total(const std::vector<int>& roundScores) {
    int total = 0;
    for (int score : roundScores) {
        if (score < 0) break;
        total += score;
    }
    return total;
}
}

BowlingScoreKeeper::BowlingScoreKeeper(int round) : rounds(round), throws(2 * round + 1) {}

void BowlingScoreKeeper::ClearScore() { *this = BowlingScoreKeeper(totalRound()); }

std::size_t BowlingScoreKeeper::Slot(int roundIndex, int throwIndex) const {
    const int throwsInRound = roundIndex == totalRound() ? 3 : 2;
    if (throwIndex < 1 || throwIndex > throwsInRound)
        throw engine::Fault(engine::Concat("no throw ", throwIndex, " in round ", roundIndex));
    return 2 * RoundSlot(roundIndex) + throwIndex - 1;
}

std::size_t BowlingScoreKeeper::RoundSlot(int roundIndex) const {
    if (roundIndex < 1 || roundIndex > totalRound())
        throw engine::Fault(engine::Concat("no round ", roundIndex));
    return roundIndex - 1;
}

int BowlingScoreKeeper::GetThrowScore(int roundIndex, int throwIndex) const {
    return throws[Slot(roundIndex, throwIndex)].score;
}
int BowlingScoreKeeper::GetScoreMask(int roundIndex, int throwIndex) const {
    return throws[Slot(roundIndex, throwIndex)].mask;
}
int BowlingScoreKeeper::GetRoundScore(int roundIndex) const { return rounds[RoundSlot(roundIndex)].score; }
ERoundStatus BowlingScoreKeeper::GetRoundStatus(int roundIndex) const {
    return rounds[RoundSlot(roundIndex)].status;
}

ERoundStatus BowlingScoreKeeper::SetScoreMask(int roundIndex, int throwIndex, int scoreMask) {
    Throw& slot = throws[Slot(roundIndex, throwIndex)];
    Round& round = rounds[RoundSlot(roundIndex)];

    slot.score = GameUtil::GetScore(scoreMask);
    slot.mask = scoreMask;
    engine::LogInfo(engine::Format("Set score [{0}/{1}] to {2}, mask {3}", roundIndex, throwIndex, slot.score,
                                   scoreMask));

    std::erase_if(order, [&](const ThrowScoreInfo& info) {
        return info.roundIndex == roundIndex && info.throwIndex == throwIndex;
    });
    order.push_back({roundIndex, throwIndex, slot.score});
    const std::vector<int> scores = RoundScores(order);
    for (std::size_t i = 0; i < rounds.size(); i++) rounds[i].score = scores[i];

    if (!slot.statusSet) {
        round.status = StatusAfter(roundIndex, throwIndex);
        slot.statusSet = true;
    }
    return round.status;
}

ERoundStatus BowlingScoreKeeper::StatusAfter(int roundIndex, int throwIndex) const {
    using enum ERoundStatus;
    const int score = GetThrowScore(roundIndex, throwIndex);
    const int first = GetThrowScore(roundIndex, 1);
    if (throwIndex == 1) return score == kPinCount ? Strike : Score;
    if (throwIndex == 2) {
        if (score >= 1 && first + score == kPinCount) return Spare;
        // Only in the last round, a throw follows a strike.
        if (first + score == 2 * kPinCount) return Strike;
        return first == kPinCount ? Score : Miss;
    }
    const ERoundStatus before = GetRoundStatus(roundIndex);
    const bool isRackNew = before == Strike || before == Spare;
    if (isRackNew) return score == kPinCount ? Strike : Score;
    const int second = GetThrowScore(roundIndex, 2);
    return score == kPinCount || second + score == kPinCount ? Spare : Miss;
}

// `counted`: throws in the order in which they count. Rounds without any have the score -1.
std::vector<int> BowlingScoreKeeper::RoundScores(const std::vector<ThrowScoreInfo>& counted) const {
    std::vector<int> scores(rounds.size(), -1);
    for (std::size_t i = 0; i < counted.size(); i++) {
        const ThrowScoreInfo& thrown = counted[i];
        int& score = scores[thrown.roundIndex - 1];
        score = std::max(score, 0) + thrown.score;
        const bool getsBonus = thrown.roundIndex != totalRound() && score >= kPinCount;
        if (!getsBonus) continue;
        const bool isStrike = thrown.throwIndex == 1;
        const std::size_t lastBonus = i + (isStrike ? 2 : 1);
        score = kPinCount;
        for (std::size_t k = i + 1; k < counted.size() && k <= lastBonus; k++) score += counted[k].score;
    }
    return scores;
}

int BowlingScoreKeeper::totalScore() const {
    std::vector<int> scores;
    for (const Round& round : rounds) scores.push_back(round.score);
    return Total(scores);
}

bool BowlingScoreKeeper::IsRoundFinish(int roundIndex) const {
    const int first = GetThrowScore(roundIndex, 1), second = GetThrowScore(roundIndex, 2);
    if (roundIndex < totalRound()) return first >= kPinCount || second >= 0;
    const bool hasThird = first + second >= kPinCount; // after a strike or spare
    return GetThrowScore(roundIndex, 3) >= 0 || (second >= 0 && !hasThird);
}

int BowlingScoreKeeper::GetMaxReachableScore() const {
    std::vector<ThrowScoreInfo> best = order;
    int round = 1;
    while (round <= totalRound() && IsRoundFinish(round)) round++;
    for (; round < totalRound(); round++) {
        const int first = GetThrowScore(round, 1);
        if (first < 0)
            best.push_back({round, 1, kPinCount});
        else if (first < kPinCount && GetThrowScore(round, 2) < 0)
            best.push_back({round, 2, kPinCount - first});
    }
    if (round == totalRound() && !IsRoundFinish(round)) AddBestOfLastRound(best);
    return Total(RoundScores(best));
}

// Adds the throws of the last round that are still to come, in each of which all pins fall.
void BowlingScoreKeeper::AddBestOfLastRound(std::vector<ThrowScoreInfo>& best) const {
    const int round = totalRound();
    int first = GetThrowScore(round, 1), second = GetThrowScore(round, 2);
    if (first < 0) {
        first = kPinCount;
        best.push_back({round, 1, first});
    }
    if (second < 0) {
        second = first == kPinCount ? kPinCount : kPinCount - first;
        best.push_back({round, 2, second});
    }
    const bool isRackNew = first < kPinCount || second == kPinCount;
    best.push_back({round, 3, isRackNew ? kPinCount : kPinCount - second});
}

void BowlingScoreKeeper::ClearLastRound() {
    for (Throw& slot : throws) slot.statusSet = false;
    for (int i = 1; i <= 3; i++) throws[Slot(totalRound(), i)] = {.score = -1, .mask = -1};
    order.clear();
    std::fill(rounds.begin(), rounds.end(), Round{});
}

}
