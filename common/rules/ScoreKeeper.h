// The ten-pin score of one player. Frames (rounds) and throws count from 1.
#pragma once
#include <vector>

namespace game {

enum class ERoundStatus { None, Score, Strike, Spare, Miss };

class BowlingScoreKeeper {
public:
    explicit BowlingScoreKeeper(int round);

    void ClearScore();
    // Records a throw by its pin mask. Recording it again moves it to the end of the bonus order.
    ERoundStatus SetScoreMask(int roundIndex, int throwIndex, int scoreMask);
    // Before a tied last frame is played again. The caller then records the earlier throws once more, in
    // order.
    void ClearLastRound();

    int GetThrowScore(int roundIndex, int throwIndex) const; // -1: not thrown
    int GetScoreMask(int roundIndex, int throwIndex) const;
    int GetRoundScore(int roundIndex) const; // -1: no throw yet; bonuses still missing are left out
    ERoundStatus GetRoundStatus(int roundIndex) const;
    bool IsRoundFinish(int roundIndex) const;
    int GetMaxReachableScore() const;

    int totalRound() const { return int(rounds.size()); }
    int totalScore() const;

private:
    struct Throw {
        int score = -1, mask = 0;
        bool statusSet = false;
    };
    struct Round {
        int score = -1;
        ERoundStatus status = ERoundStatus::None;
    };
    struct ThrowScoreInfo {
        int roundIndex, throwIndex, score;
    };

    std::size_t Slot(int roundIndex, int throwIndex) const;
    std::size_t RoundSlot(int roundIndex) const;
    ERoundStatus StatusAfter(int roundIndex, int throwIndex) const;
    std::vector<int> RoundScores(const std::vector<ThrowScoreInfo>& order) const;

    std::vector<Round> rounds;
    std::vector<Throw> throws;         // two for each frame, and a third for the last
    std::vector<ThrowScoreInfo> order; // as recorded: the next entries are a mark's bonus
};

}
