// Where the game reckons ahead of the server's answer, both come to the same.
#include "common/rules/OfferedExperience.h"
#include "game/api/BattleRequests.h"
#include "game/data/EquipValues.h"
#include "game/ui/cells/EquipItemView.h"
#include "server/rules/Belongings.h"
#include "server/rules/MatchResults.h"
#include "server/rules/Matches.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;
using namespace game;

namespace {

class BothSidesTest : public PlayTest {
protected:
    BothSidesTest() : PlayTest(StageServers::Outside::Nobody, 20) {}

    server::Visit Mine() { return {servers->Now().store, {Me()}}; }
};

}

TEST_F(BothSidesTest, UseUpNoMoreExperienceBallsThanABallNeeds) {
    constexpr int kApricot = 4, kBlaze = 61, kHad = 9; // experience, more than a ball gives
    const auto find = [](server::Visit& visit, int id) -> EquipItem& {
        auto& owned = server::MyEquipment(visit).owned;
        return owned.at(std::size_t(std::ranges::find(owned, id, &EquipItem::id) - owned.begin()));
    };
    OnServer([&](server::Visit& visit) {
        visit.Mine<server::Wallet>().coin = 100'000;
        server::Give(visit, EItemType::Equip, kBlaze, 12);
        find(visit, kApricot).level = 4;
        find(visit, kApricot).exp = kHad;
    });
    SignInToLobby();
    const int needs = NextLevel(*Equipment().GetBall(kApricot))->exp;
    UIManager::Instance().ShowPopupWindow(EWindow::EquipLevelup,
                                          ShowOption::Data(*Equipment().GetBall(kApricot)));
    ComeToRest();
    const auto cards = FindInFront("fodder").AllInChildren<EquipItemView>(false);
    const auto stack = std::ranges::find_if(
        cards, [](const EquipItemView* card) { return card->equipItem && card->equipItem->id == kBlaze; });
    ASSERT_NE(stack, cards.end());
    Press((*stack)->Owner());
    const std::string shown = FindInFront("progress").Need<engine::Text>().Shown();
    for (const char* button : {"fuse", "levelUp"}) {
        Press(FindInFront(button));
        ComeToRest();
    }
    server::Visit visit = Mine();
    const EquipItem ball = find(visit, kApricot), left = find(visit, kBlaze);
    EXPECT_EQ(ball.level, 5);
    EXPECT_EQ(shown, Concat(needs + ball.exp, '/', needs));
    constexpr int kOffer = 8; // of each
    EXPECT_LT(ball.exp, kOffer);
    EXPECT_EQ(CountOfExperienceBalls(left), 12 - (needs + ball.exp - kHad) / kOffer);
    EXPECT_EQ(Equipment().GetBall(kBlaze)->exp, left.exp);
}

TEST_F(BothSidesTest, CountTheSameMatches) {
    enum class Winner { Me, Other, Nobody };
    constexpr std::int64_t kBet = 500;
    server::Store& store = servers->Now().store;
    const auto other = store.database.Number("SELECT id FROM player WHERE id <> ?", {Me()}).value();
    const struct {
        const char* what;
        EMatchType type;
        server::MatchOutcome outcome;
        bool counts;
    } matches[] = {
        {"a match", EMatchType::Solo, {}, true},
        {"left at once", EMatchType::Solo, {.isEarned = false}, false},
        {"somebody never came", EMatchType::Solo, {.isEarned = false, .isLost = false}, false},
        {"a bet", EMatchType::BigWin, {}, true},
        {"a bet in which nobody threw", EMatchType::BigWin, {.isEarned = false, .isLost = false}, false},
    };
    for (const auto& [what, type, outcome, counts] : matches)
        for (const Winner winner : {Winner::Me, Winner::Other, Winner::Nobody}) {
            SCOPED_TRACE(Concat(what, ", won by ", int(winner)));
            const int before = Player().matchCount;
            const server::MatchWish wish{.type = type, .bet = kBet};
            const server::MatchPlan plan = server::EnterMatch(store, Me(), wish, other, wish);
            const int seat = plan.SeatOf(Me());
            server::MatchOutcome ended = outcome;
            if (winner != Winner::Nobody) ended.winner = winner == Winner::Me ? seat : 1 - seat;
            const auto results = server::SettleMatch(store, plan, ended, MatchProgress(plan.rounds));
            Match().InitializeMatch(type, {}, kBet, Equipment().useEquipBallList);
            Match().matchUuid = plan.id;
            BattleRequests::StoreOnlineResult(results[std::size_t(seat)]);
            EXPECT_EQ(Player().matchCount, before + (counts && winner != Winner::Nobody));
            EXPECT_EQ(Mine().Mine<server::Profile>().matchCount, Player().matchCount);
        }
}
