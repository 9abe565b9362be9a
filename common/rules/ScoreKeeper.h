// The ten-pin score of one player. A frame, here "round", has two throws, or one if that is a strike; the
// last round has up to three. Rounds and throws count from 1. A strike adds the next two throws to its round,
// a spare the next one.
#pragma once
#include <optional>
#include <vector>

namespace game {

enum class ERoundStatus { None, Score, Strike, Spare, Miss }; // after the latest throw of a round

class BowlingScoreKeeper {
public:
    explicit BowlingScoreKeeper(int round); // how many there are

    void ClearScore();
    // Notes a throw by the mask of its fallen pins. Throws that are noted later are its bonus; one that is
    // noted again counts as the latest.
    ERoundStatus SetScoreMask(int roundIndex, int throwIndex, int scoreMask);
    // The last round will be played again after a tie. The caller has to note all throws of the earlier
    // rounds once more after this, in their order: their masks are still there.
    void ClearLastRound();

    int GetThrowScore(int roundIndex, int throwIndex) const; // -1: not thrown
    int GetScoreMask(int roundIndex, int throwIndex) const;  // 0: not thrown, or nothing has fallen
    int GetRoundScore(int roundIndex) const;                 // with the bonus so far; -1: no throw yet
    ERoundStatus GetRoundStatus(int roundIndex) const;
    bool IsRoundFinish(int roundIndex) const; // all its throws are done
    int GetMaxReachableScore() const;         // if all throws that are left knock down all pins

    int totalRound() const { return int(statuses.size()); }
    int totalScore() const;

private:
    struct Throw {
        std::optional<int> mask; // of the fallen pins; none: not thrown
        bool hasStatus = false;  // the round's status is known, and stays when the throw is noted again
    };
    struct ThrowScoreInfo { // its score is in `throws`
        int roundIndex, throwIndex;
        bool operator==(const ThrowScoreInfo&) const = default;
    };

    // Places in `throws` and `statuses`. A throw or round that can't be is a Fault.
    std::size_t Slot(int roundIndex, int throwIndex) const;
    std::size_t RoundSlot(int roundIndex) const;
    void Note(ThrowScoreInfo thrown, int scoreMask);
    ERoundStatus StatusAfter(int roundIndex, int throwIndex) const;

    std::vector<ERoundStatus> statuses; // of each round
    std::vector<Throw> throws;          // two for each round, and a third for the last
    std::vector<ThrowScoreInfo> order;  // the throws that count, as they were noted
};

}
