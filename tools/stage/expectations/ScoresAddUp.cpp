#include "engine/base/Clock.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "game/play/battle/UIScoreRow.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

int Shown(const Object& text) {
    return ParseNumber<int>(text.Need<engine::Text>().Shown()).value_or(0); // nothing yet
}

// The rounds on a score card make its total, once their numbers stand still.
class ScoresAddUp final : public Expectation {
    void EachFrame() override {
        constexpr double kCounts = 3; // seconds
        for (const Canvas* canvas : Canvas::All())
            for (const UIScoreRow* row : canvas->Owner().AllInChildren<UIScoreRow>(false)) {
                int rounds = 0;
                for (const auto& round : row->Owner().FindDeep("cells")->Children())
                    rounds += Shown(*round->Find("total"));
                const int total = Shown(*row->Owner().FindDeep("sum"));
                auto& [difference, since] = rows[row->Owner().Id().slot];
                if (std::exchange(difference, total - rounds) != total - rounds) since = Clock::GameTime();
                if (difference != 0 && Clock::GameTime() - since > kCounts)
                    Tell("the rounds on a score card make ", rounds, ", but its total is ", total);
            }
    }

    std::map<std::uint32_t, std::pair<int, double>> rows;
};

}

EXPECTATION(ScoresAddUp)
