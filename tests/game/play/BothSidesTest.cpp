// Where the game reckons ahead of the server's answer, both come to the same.
#include "common/rules/OfferedExperience.h"
#include "engine/canvas/Text.h"
#include "game/api/BattleRequests.h"
#include "game/data/EquipValues.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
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

    server::Visit Mine() {
        return {servers->Now().store, {ParseNumber<server::PlayerId>(Player().userId).value()}};
    }
    // Behind the game's back; then it signs in again.
    void Prepare(const std::function<void(server::Visit&)>& change) {
        OnServer(change);
        SignInAnew();
        ComeToRest();
        UIManager::Instance().CloseAllPopupWindow();
    }
};

}

TEST_F(BothSidesTest, UseUpNoMoreExperienceBallsThanABallNeeds) {
    constexpr int kApricot = 4, kBlaze = 61, kHad = 9; // experience, more than a ball gives
    const auto find = [](server::Visit& visit, int id) -> EquipItem& {
        return *std::ranges::find(server::MyEquipment(visit).owned, id, &EquipItem::id);
    };
    Prepare([&](server::Visit& visit) {
        visit.Mine<server::Wallet>().coin = 100'000;
        server::Give(visit, EItemType::Equip, kBlaze, 12);
        find(visit, kApricot).level = 4;
        find(visit, kApricot).exp = kHad;
    });
    const int needs = NextLevel(*Equipment().GetBall(kApricot))->exp;
    UIManager::Instance().ShowPopupWindow(EWindow::EquipLevelup,
                                          ShowOption::Data(*Equipment().GetBall(kApricot)));
    ComeToRest();
    Object& window = UIManager::Instance().Front()->Owner();
    const auto cards = window.FindDeep("fodder")->AllInChildren<EquipItemView>(false);
    const auto stack = std::ranges::find_if(
        cards, [](const EquipItemView* card) { return card->equipItem && card->equipItem->id == kBlaze; });
    ASSERT_NE(stack, cards.end());
    Press((*stack)->Owner());
    const std::string shown = window.FindDeep("progress")->Need<engine::Text>().Shown();
    for (const char* button : {"fuse", "levelUp"}) {
        Press(*window.FindDeep(button));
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
    constexpr std::int64_t kBet = 500;
    server::Store& store = servers->Now().store;
    const server::PlayerId me = Mine().me;
    const auto other = store.database.Number("SELECT id FROM player WHERE id <> ?", {me}).value();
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
        for (const std::optional<bool> wins :
             {std::optional(true), std::optional(false), std::optional<bool>()}) {
            SCOPED_TRACE(Concat(what, wins ? *wins ? ", won" : ", lost" : ", without a winner"));
            const int before = Player().matchCount;
            const server::MatchWish wish{.type = type, .bet = kBet};
            const server::MatchPlan plan = server::EnterMatch(store, me, wish, other, wish);
            const int seat = plan.SeatOf(me);
            server::MatchOutcome ended = outcome;
            if (wins) ended.winner = *wins ? seat : 1 - seat;
            const auto results = server::SettleMatch(store, plan, ended, MatchProgress(plan.rounds));
            Match().InitializeMatch(type, {}, kBet, Equipment().useEquipBallList);
            Match().matchUuid = plan.id;
            BattleRequests::StoreMatchResult(results[std::size_t(seat)]);
            EXPECT_EQ(Player().matchCount, before + (counts && wins));
            EXPECT_EQ(Mine().Mine<server::Profile>().matchCount, Player().matchCount);
        }
}
