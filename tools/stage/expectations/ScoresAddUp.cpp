// The rounds on a score card make its total, once their numbers have counted up.
#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "engine/canvas/Text.h"
#include "game/play/battle/UIScoreRow.h"
#include "tools/stage/Hands.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

// 0 while there is no number yet.
static int NumberIn(const Object& text) {
    return ParseNumber<int>(text.Need<engine::Text>().Shown()).value_or(0);
}

class ScoresAddUp final : public Expectation {
    void EachFrame() override {
        for (const UIScoreRow* row : AllInInterface<UIScoreRow>()) CheckRow(row->Owner());
    }

    void CheckRow(const Object& row) {
        constexpr double kCounts = 3; // seconds for which the numbers may count up
        int rounds = 0;
        for (const auto& round : PartOf(row, "cells").Children()) rounds += NumberIn(PartOf(*round, "total"));
        const int total = NumberIn(PartOf(row, "sum"));
        Difference& difference = differences[NumberOf(row)];
        if (difference.points != total - rounds) difference = {total - rounds, Clock::GameTime()};
        if (difference.points != 0 && Clock::GameTime() - difference.since > kCounts)
            Tell("the rounds on a score card make ", rounds, ", but its total is ", total);
    }

    struct Difference {
        int points = 0;
        double since = 0; // on the game's clock
    };
    std::map<std::uint64_t, Difference> differences; // by the row's number
};

EXPECTATION(ScoresAddUp)
