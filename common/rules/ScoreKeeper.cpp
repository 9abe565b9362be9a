#include "common/rules/ScoreKeeper.h"

#include "common/lane/ThrowUtil.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace game {

namespace {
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
    if (throwIndex == 1) return score == 10 ? Strike : Score;
    if (throwIndex == 2) {
        if (score >= 1 && score + first == 10) return Spare;
        if (score + first == 20) return Strike;
        return first == 10 ? Score : Miss;
    }
    const ERoundStatus before = GetRoundStatus(roundIndex);
    const bool marked = before == Strike || before == Spare;
    if (score == 10) return marked ? Strike : Spare;
    if (marked) return Score;
    return score + GetThrowScore(roundIndex, 2) == 10 ? Spare : Miss;
}

std::vector<int> BowlingScoreKeeper::RoundScores(const std::vector<ThrowScoreInfo>& order) const {
    std::vector<int> scores(rounds.size(), -1);
    for (std::size_t i = 0; i < order.size(); i++) {
        int& score = scores[order[i].roundIndex - 1];
        score = std::max(score, 0) + order[i].score;
        if (order[i].roundIndex == totalRound() || score < 10) continue;
        const std::size_t bonusThrows = order[i].throwIndex == 1 ? 2 : 1;
        score = 10;
        for (std::size_t k = i + 1; k < order.size() && k <= i + bonusThrows; k++) score += order[k].score;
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
    if (roundIndex < totalRound()) return first >= 10 || second >= 0;
    return GetThrowScore(roundIndex, 3) >= 0 || (second >= 0 && first + second < 10);
}

int BowlingScoreKeeper::GetMaxReachableScore() const {
    std::vector<ThrowScoreInfo> best = order;
    int round = 1;
    while (round <= totalRound() && IsRoundFinish(round)) round++;
    for (; round < totalRound(); round++) {
        const int first = GetThrowScore(round, 1);
        if (first < 0)
            best.push_back({round, 1, 10});
        else if (first < 10 && GetThrowScore(round, 2) < 0)
            best.push_back({round, 2, 10 - first});
    }
    if (round == totalRound() && !IsRoundFinish(round)) {
        int first = GetThrowScore(round, 1), second = GetThrowScore(round, 2);
        if (first < 0) best.push_back({round, 1, first = 10});
        if (second < 0) best.push_back({round, 2, second = first == 10 ? 10 : 10 - first});
        best.push_back({round, 3, first == 10 && second < 10 ? 10 - second : 10});
    }
    return Total(RoundScores(best));
}

void BowlingScoreKeeper::ClearLastRound() {
    for (Throw& slot : throws) slot.statusSet = false;
    for (int i = 1; i <= 3; i++) throws[Slot(totalRound(), i)] = {-1, -1, false};
    order.clear();
    std::fill(rounds.begin(), rounds.end(), Round{});
}

}
