#include "common/rules/ScoreKeeper.h"

#include "engine/base/Guard.h"

#include <gtest/gtest.h>

using namespace game;

namespace {

int PinsOf(char letter, int pinsBefore) {
    if (letter == 'X') return 10;
    if (letter == '/') return 10 - pinsBefore;
    if (letter == '-') return 0;
    return letter - '0';
}

// One letter a throw: X strike, / spare, - nothing, else the pins.
BowlingScoreKeeper Played(std::string_view throws, int rounds = 10) {
    BowlingScoreKeeper keeper(rounds);
    int round = 1, index = 1, pins = 0;
    for (const char letter : throws) {
        pins = PinsOf(letter, pins);
        keeper.SetScoreMask(round, index, (1 << pins) - 1);
        index++;
        if (keeper.IsRoundFinish(round)) {
            round++;
            index = 1;
        }
    }
    return keeper;
}

TEST(BowlingScoreKeeper, FollowsTheTenPinRules) {
    const std::pair<const char*, int> cases[] = {
        {"", 0},
        {"XXXXXXXXXXXX", 300},
        {"9-9-9-9-9-9-9-9-9-9-", 90},
        {"5/5/5/5/5/5/5/5/5/5/5", 150},
        {"X", 10}, // a bonus counts as its throws come
        {"X7", 24},
        {"X72", 28},
        {"5/", 10},
        {"5/3", 16},
        {"-/3", 16},
        {"X5/72", 20 + 17 + 9},
        {"------------------X-/", 20},
        {"------------------X34", 17},
        {"------------------5/X", 20},
        {"----------------X34", 17 + 7},
    };
    for (const auto& [throws, total] : cases) EXPECT_EQ(Played(throws).totalScore(), total) << throws;
}

TEST(BowlingScoreKeeper, KnowsWhatCanStillBeReached) {
    const std::pair<const char*, int> cases[] = {
        {"", 300},
        {"34", 277},
        {"3", 290},
        {"XXXXXXXXX", 300},
        {"XXXXXXXXX3", 273},
        {"XXXXXXXXXX3", 283},
        {"XXXXXXXXXXX", 300},
        {"XXXXXXXXXXXX", 300},
        {"------------------34", 7},
    };
    for (const auto& [throws, best] : cases) EXPECT_EQ(Played(throws).GetMaxReachableScore(), best) << throws;
}

TEST(BowlingScoreKeeper, TellsHowAFrameWent) {
    using enum ERoundStatus;
    const struct {
        const char* lastRound;
        ERoundStatus status;
        bool isFinished;
    } cases[] = {
        {"", None, false},     {"3", Score, false},   {"34", Miss, true},   {"3/", Spare, false},
        {"-/", Spare, false},  {"X", Strike, false},  {"X-", Score, false}, {"XX", Strike, false},
        {"XX4", Score, true},  {"XXX", Strike, true}, {"X4/", Spare, true}, {"X43", Miss, true},
        {"3/X", Strike, true}, {"3/4", Score, true},
    };
    for (const auto& [lastRound, status, isFinished] : cases) {
        const BowlingScoreKeeper keeper = Played(lastRound, 1);
        EXPECT_EQ(keeper.GetRoundStatus(1), status) << lastRound;
        EXPECT_EQ(keeper.IsRoundFinish(1), isFinished) << lastRound;
    }
}

TEST(BowlingScoreKeeper, AThrowRecordedAgainKeepsTheStatusAndMovesToTheEnd) {
    BowlingScoreKeeper keeper = Played("5/3");
    EXPECT_EQ(keeper.SetScoreMask(1, 2, 1), ERoundStatus::Spare);
    EXPECT_EQ(keeper.GetRoundScore(1), 6);
    keeper.SetScoreMask(1, 2, 31);
    EXPECT_EQ(keeper.GetRoundScore(1), 10) << "no throw follows it any more";
}

TEST(BowlingScoreKeeper, ReplaysTheLastFrame) {
    BowlingScoreKeeper keeper = Played("X34X", 3);
    keeper.ClearLastRound();
    EXPECT_EQ(keeper.totalScore(), 0) << "until the earlier throws are noted once more";
    for (int round = 1; round < 3; round++)
        for (int index = 1; index <= 2; index++)
            if (keeper.GetThrowScore(round, index) >= 0)
                keeper.SetScoreMask(round, index, keeper.GetScoreMask(round, index));
    EXPECT_EQ(keeper.totalScore(), 24);
    EXPECT_EQ(keeper.GetRoundScore(3), -1);
    EXPECT_FALSE(keeper.IsRoundFinish(3));
    EXPECT_EQ(keeper.GetMaxReachableScore(), 54);
}

TEST(BowlingScoreKeeper, HasAThirdThrowInTheLastFrameOnly) {
    BowlingScoreKeeper keeper(2);
    EXPECT_THROW(keeper.SetScoreMask(1, 3, 1), engine::Fault);
    EXPECT_THROW(keeper.SetScoreMask(3, 1, 1), engine::Fault);
}

}
