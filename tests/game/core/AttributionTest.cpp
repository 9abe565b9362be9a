// What the attribution service is told: milestones, and events that need several days or times.
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "game/core/log/GameException.h"
#include "game/core/providers/AdjustHelper.h"
#include "tests/game/core/TestReports.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace game {

// Each test counts in settings of its own. What is reported gathers in TestReports, and Take hands
// it over and empties it, so an expectation speaks only of what came since the Take before.
class AttributionTest : public testing::Test, protected TestReports {
protected:
    AttributionTest() { engine::Settings::Open(folder / "settings.json"); }
    engine::TempFolder folder;
};

TEST_F(AttributionTest, CountsDaysInARowThroughRestarts) {
    constexpr int kDaysInARow = 3;
    const auto signIn = [](const std::string& token, int day) { // each time after a restart
        // The rule lives for this statement only, so its count has to outlast it, and its token
        // must be free again for the next one.
        AdjustWrapper::EventDaily(token, kDaysInARow).TriggerEvent(day);
    };
    for (int day : {100, 101, 101}) signIn("row", day);
    EXPECT_THAT(Take(), IsEmpty());
    // With 100 and 101 before it, 102 is the third day and tells. 102 again and 103 add nothing,
    // so the token comes once.
    for (int day : {102, 102, 103}) signIn("row", day);
    EXPECT_THAT(Take(), ElementsAre("row"));
    // 100 and 101 are two, the gap at 102 begins a new row with 103 and 104, and the step back to
    // 90 begins another, which 92 completes.
    for (int day : {100, 101, 103, 104, 90, 91}) signIn("gaps", day);
    EXPECT_THAT(Take(), IsEmpty());
    signIn("gaps", 92);
    EXPECT_THAT(Take(), ElementsAre("gaps"));
}

TEST_F(AttributionTest, CountsTimesWithinDays) {
    constexpr int kDays = 2, kTimes = 3;
    const auto trigger = [](int day) {
        AdjustWrapper::EventWithinDays("times", kDays, kTimes)
            .TriggerEvent(std::int64_t(day) * AdjustWrapper::kDaySeconds);
    };
    // When 5 comes, 1 and 2 are too old to count. 5, 6 and 7 make three, though 7 is two full days
    // after 5: the limit itself still counts.
    for (int day : {1, 2, 5, 6}) trigger(day);
    EXPECT_THAT(Take(), IsEmpty());
    trigger(7);
    EXPECT_THAT(Take(), ElementsAre("times"));
}

TEST_F(AttributionTest, AddsUpWithinDays) {
    constexpr int kDays = 2, kGoal = 10, kBegin = 1;
    const auto add = [](const char* token, int sum, int day) {
        AdjustWrapper::EventAccumulateWithinDays rule(token, kDays, kGoal, kBegin);
        rule.Accumulate(sum, day);
        return rule.currentValue();
    };
    // kBegin is part of the sum: 1 + 4 = 5, then 9. On day 3 the first 4 drops out, which leaves 1
    // + 4 + 1 = 6, and 4 more reach the goal of 10 exactly.
    EXPECT_EQ(add("sum", 4, 1), 5);
    EXPECT_EQ(add("sum", 4, 2), 9);
    EXPECT_EQ(add("other", 3, 2), 4) << "each for itself";
    EXPECT_EQ(add("sum", 1, 3), 6) << "the first day is over";
    EXPECT_THAT(Take(), IsEmpty());
    add("sum", 4, 3);
    EXPECT_THAT(Take(), ElementsAre("sum"));
}

TEST_F(AttributionTest, EachRuleHasATokenOfItsOwn) {
    // Held until the test ends, so that its token stays taken.
    const AdjustWrapper::EventDaily rule("one", 2);
    EXPECT_THROW(AdjustWrapper::EventDaily("one", 2), GameException);
    EXPECT_THROW(AdjustWrapper::EventDaily("", 2), GameException);
    AdjustWrapper::TrackEvent("");
    EXPECT_THAT(Take(), IsEmpty());
}

TEST_F(AttributionTest, MilestonesAreToldOnce) {
    // Counts run on from row to row, so the order matters: the ad count is silent at 2, tells at
    // 3, once more between 4 and 9, and once between 10 and 21.
    const struct {
        void (*reach)();
        int times;                     // after those of the cases before
        std::vector<std::string> told; // the tokens of milestones
    } cases[] = {
        {[] { AdjustHelper::OnPurchase(4.99f); }, 2, {"k7w4qa 4.99 USD", "m2r8tx", "k7w4qa 4.99 USD"}},
        {&AdjustHelper::OnFinishTutorial, 2, {"t8k5ma"}},
        {&AdjustHelper::OnBattleFinish, 9, {}},
        {&AdjustHelper::OnBattleFinish, 2, {"f1p6wz"}},
        {&AdjustHelper::OnWatchVideo, 2, {"u5j2hd", "r7b3nx", "u5j2hd"}},
        {&AdjustHelper::OnActiviteAdCount, 2, {}},
        {&AdjustHelper::OnActiviteAdCount, 1, {"b5v1zc"}},
        {&AdjustHelper::OnActiviteAdCount, 6, {"h9d6fe"}},
        {&AdjustHelper::OnActiviteAdCount, 12, {"q3n7ls"}},
        {&AdjustHelper::OnAmericaAreaWatchAdCount, 2, {"w6c2ru", "w6c2ru"}},
        {&AdjustHelper::OnBindFacebook, 1, {"c9m4ty"}},
    };
    for (auto& [reach, times, told] : cases) {
        for (int i = 0; i < times; i++) reach();
        EXPECT_EQ(Take(), told);
    }
}

}
