/*
 * Checks which rewards of the season pass can be taken, and how its window shows, collects and
 * sells them. Begin puts a season straight into the token manager, and the window is opened after
 * it. Taps then lead to requests whose replies were set beforehand, or to a tip that needs no
 * server. Whether a test store is in use changes the rules: without one nobody can buy the pass,
 * so the paid side is hidden and the last chest is open to everybody. The tests of the paid side
 * therefore set up the store first.
 */
#include "common/records/PurchaseRecords.h"
#include "engine/canvas/Button.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/managers/TokenManager.h"
#include "game/makers/services/TestStore.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;
using namespace testing;

namespace game {

namespace {

// Kept as ints because a reward is written as a pair of kind and id, such as {kFree, 1}.
constexpr int kFree = int(TokenAwardType::Free), kPaid = int(TokenAwardType::Buy),
              kChest = int(TokenAwardType::Box);
// More than the 28 levels and the last chest need, so everything is within reach.
constexpr int kAll = 1'000'000; // points

RewardItem Coins(int num) { return {.type = ERewardItemType::Coin, .num = num}; }

class SeasonPassTest : public GameWindowTest {
protected:
    // The season is set first: a new season id clears the purchase and the taken rewards, so these
    // must follow it. IsFirstResponse says that the server has answered, without which nothing
    // counts as waiting.
    void Begin(int points, bool isBought, std::vector<TokenAwardData> taken = {}) {
        pass.SetTokenInfo({.tokenVitality = points, .tokenSeasonTime = 86400, .tokenSeasonId = 1});
        pass.IsFirstResponse = true;
        pass.TokenBuy = isBought;
        pass.TokenAwards = std::move(taken);
    }
    // Finds the row by the level it shows, not by its place in the list. A level that isn't among
    // the rows throws, so callers get no null to check.
    Object& Reward(const char* side, int level) {
        for (Object* row : Rows("PassLevel"))
            if (TextOf(*row, "level") == std::to_string(level)) return NeedDeep(*row, side);
        throw Fault(Concat("level ", level, " isn't seen"));
    }
    // Matches the exact name of the object, which tells the rows of levels from those of the
    // chest. The result may be empty.
    std::vector<Object*> Rows(std::string_view name) {
        std::vector<Object*> rows;
        for (RectTransform* each : Find("list").AllInChildren<RectTransform>(false))
            if (each->Owner().name == name) rows.push_back(&each->Owner());
        return rows;
    }

    TokenManager& pass = *Module<TokenManager>::Instance();
};

TEST_F(SeasonPassTest, TellsWhatCanBeTaken) {
    const TokenAwardData chest{kChest, TokenManager::BoxId()};
    // Points, purchase and taken rewards go in; the waiting rewards and whether there are any are
    // expected back. Level 1 takes 90 points, so 89 give nothing, and level 2 takes 105 more,
    // which makes 195.
    const struct {
        int points;
        bool isBought;
        std::vector<TokenAwardData> taken, waiting;
        bool any;
    } cases[] = {
        {89, true, {}, {}, false},
        {90, false, {}, {{kFree, 1}}, true},
        {90, true, {{kFree, 1}}, {{kPaid, 1}}, true},
        {90 + 105, false, {{kFree, 1}}, {{kFree, 2}}, true},
        {90, true, {{kFree, 1}, {kPaid, 1}}, {}, false},
    };
    for (const auto& each : cases) {
        Begin(each.points, each.isBought, each.taken);
        EXPECT_EQ(pass.GetTokenData(), each.waiting) << each.points;
        EXPECT_EQ(pass.IsCanAward(), each.any) << each.points;
    }
    Begin(kAll, true);
    std::vector<TokenAwardData> all = pass.GetTokenData();
    // 28 levels with a free and a paid reward make 56. The last chest isn't in this list, though
    // IsCanAward does count it, as the next step shows.
    EXPECT_THAT(all, SizeIs(2 * 28));
    Begin(kAll, true, all);
    EXPECT_TRUE(pass.IsCanAward()) << "the last chest";
    all.push_back(chest);
    Begin(kAll, true, all);
    EXPECT_FALSE(pass.IsCanAward());
    pass.TokenAwards.clear();
    // Everything is untaken again and the points are still there, so this flag alone must silence
    // the pass.
    pass.IsFirstResponse = false;
    EXPECT_FALSE(pass.IsCanAward()) << "nothing was told yet";
}

// Of the four rewards, those of paid levels 5 and 15 come in chests. The chests open one after the
// other, and the remaining coins are then shown as one sum.
TEST_F(SeasonPassTest, OpensChestsInTurnAndThenShowsOneSum) {
    Begin(kAll, true);
    Open(EWindow::TokenWnd);
    const auto award = [](int type, int id, int coins) {
        return TokenSingleData{TokenAwardData{type, id}, {Coins(coins)}};
    };
    ReplyTo("TokenAward", TokenAwardResponse{{award(kFree, 1, 300), award(kPaid, 5, 1000),
                                              award(kPaid, 15, 2000), award(kFree, 3, 200)}});
    const std::int64_t coins = Player().coin;
    // A short wait, so that the purse is compared while the chests are still to be opened: 300 +
    // 1000 + 2000 + 200 = 3500.
    TapAndWait("award", 0.2);
    EXPECT_EQ(Player().coin, coins + 3500);
    for (int chest = 0; chest < 2; chest++) {
        WindowBase* opened = ui->GetPopupWindow(EWindow::OpenBox);
        ASSERT_TRUE(opened) << chest;
        // The sum must stay hidden while a chest is open, or both would be on the screen together.
        EXPECT_FALSE(NeedDeep(ui->Owner(), "rewards").IsActiveSelf());
        opened->Close();
        Run(1);
    }
    EXPECT_FALSE(IsOpen(EWindow::OpenBox));
    const Object& sum = NeedDeep(ui->Owner(), "rewards");
    ASSERT_TRUE(sum.IsActive());
    // 300 + 200 from the two free levels; the 3000 in the chests were shown there.
    EXPECT_EQ(TextOf(NeedDeep(sum, "item"), "num"), "x500") << "but for the chests";
    EXPECT_EQ(TimesAsked("TokenAward"), 1);
}

// Three touches get three answers: the server says that the first reward was taken already, the
// other two are refused without asking it.
TEST_F(SeasonPassTest, AnswersEachTouchOnAReward) {
    TestStore::Use();
    Begin(90, false);
    Open(EWindow::TokenWnd);
    // 90 points reach level 1, so one free reward waits, yet the button for collecting isn't
    // shown.
    EXPECT_FALSE(IsSeen("award"));
    ReplyTo("TokenRefresh", EErrorCode::ServerInnerError);
    ReplyTo("TokenAward", EErrorCode::RepeatGetReward);
    TapAndWait(Reward("free", 1), 0.2);
    EXPECT_EQ(Tip(), "You've already collected this.");
    // An answer of "already taken" means that the game's state is behind, so the season is asked
    // for once. That request fails here and must not disturb the tip.
    EXPECT_EQ(TimesAsked("TokenRefresh"), 1);
    // Lets the tip pass before the next touch brings its own.
    Run(4);
    Tap(Reward("paid", 1));
    EXPECT_EQ(Tip(), "This reward needs the season pass.");
    Run(4);
    Tap(Reward("free", 2));
    EXPECT_EQ(Tip(), "You haven't got that far yet.");
    EXPECT_EQ(TimesAsked("TokenAward"), 1);
}

// A chest that is still out of reach opens a bubble with its contents, without a tip and without a
// request.
TEST_F(SeasonPassTest, AChestOnTheWaySaysWhatItHolds) {
    TestStore::Use();
    Begin(90, false);
    Open(EWindow::TokenWnd);
    ReplyTo("TokenAward", EErrorCode::RepeatGetReward);
    Tap(Reward("paid", 5));
    EXPECT_EQ(Tip(), "");
    Run(1);
    // Turns a height within an object into one in the world, so that edges of objects with
    // different parents can be compared.
    const auto edge = [](const Object& of, float y) { return of.ToWorld({0, y, 0}).y; };
    const Object &chest = Reward("paid", 5), &bubble = NeedDeep(ui->Owner(), "about");
    // The lower edge of the bubble has to lie above the upper edge of the chest.
    EXPECT_GT(edge(bubble, bubble.rect->LocalRect().y), edge(chest, chest.rect->LocalRect().Max().y))
        << "the words must not lie over it";
    EXPECT_EQ(TimesAsked("TokenAward"), 0);
}

TEST_F(SeasonPassTest, TheLastChestSaysWhatItNeeds) {
    TestStore::Use();
    ReplyTo("TokenAward", EErrorCode::RepeatGetReward);
    // With 90 points the distance is the obstacle; with enough points it is the missing pass. The
    // store is in use, since the chest would otherwise be open to everybody.
    for (auto [points, answer] :
         {std::pair(90, "You haven't got that far yet."), {kAll, "This reward needs the season pass."}}) {
        Begin(points, false);
        Open(EWindow::TokenWnd);
        // The chest's row isn't in the list until it has been scrolled to, so the jump has to end
        // before the row is looked up.
        TapAndWait("boxJump", 4);
        Tap(NeedDeep(*Rows("PassChest").at(0), "award"));
        EXPECT_EQ(Tip(), answer);
    }
    EXPECT_EQ(TimesAsked("TokenAward"), 0);
}

// Without a store the 28 free rewards and the last chest can be taken, and neither the paid side
// nor the button for buying is shown. Once a store is there and the window is opened again, both
// appear.
TEST_F(SeasonPassTest, IsForEverybodyWhereNobodyCanBuyIt) {
    Begin(kAll, false);
    EXPECT_THAT(pass.GetTokenData(), SizeIs(28));
    EXPECT_TRUE(pass.IsCanAward(TokenAwardType::Box, TokenManager::BoxId()));
    Open(EWindow::TokenWnd);
    EXPECT_FALSE(IsSeen("buy"));
    EXPECT_TRUE(IsSeen("award"));
    EXPECT_FALSE(Reward("paid", 1).IsActive());
    TestStore::Use();
    Open(EWindow::TokenWnd);
    EXPECT_TRUE(IsSeen("buy"));
    EXPECT_TRUE(Reward("paid", 1).IsActive());
}

TEST_F(SeasonPassTest, LeadsToTheNextRewardAndToTheLastChest) {
    // 90 points are spent on level 1, whose reward is taken, and 35 of the 105 for level 2 remain.
    // That gives the "35/105" below.
    Begin(90 + 35, false, {{kFree, 1}});
    Open(EWindow::TokenWnd);
    EXPECT_FALSE(IsSeen("award")) << "nothing waits";
    EXPECT_EQ(TextOf("viality/next"), "Reward 2");
    EXPECT_EQ(TextOf("viality/progress"), "35/105");
    EXPECT_THAT(Rows("PassChest"), IsEmpty());
    TapAndWait("boxJump", 2);
    EXPECT_THAT(Rows("PassChest"), SizeIs(1));
    // At the chest there is nowhere left to jump to, so the button rests.
    EXPECT_FALSE(Find("boxJump").Need<Button>().IsInteractable());
}

TEST_F(SeasonPassTest, CollectsTheLastChestWithAllTheRest) {
    Begin(kAll, false);
    // Copied before anything is collected. It holds the levels but not the chest, which makes it
    // the right list for the second half.
    std::vector<TokenAwardData> levels = pass.GetTokenData();
    Open(EWindow::TokenWnd);
    EXPECT_TRUE(IsSeen("boxDot"));
    // An empty reply names no rewards, and still the levels and the chest must count as taken
    // afterwards.
    ReplyTo("TokenAward", TokenAwardResponse{});
    TapAndWait("award");
    EXPECT_FALSE(pass.IsCanAward());
    EXPECT_FALSE(IsSeen("award"));
    EXPECT_FALSE(IsSeen("boxDot"));

    Begin(kAll, false, levels);
    // Goes to another window in between, so that the pass opens anew and its list looks for its
    // place again.
    Open(EWindow::ChooseLevel);
    Open(EWindow::TokenWnd);
    EXPECT_THAT(Rows("PassChest"), SizeIs(1)) << "the list opens at what waits";
    EXPECT_TRUE(IsSeen("award"));
}

TEST_F(SeasonPassTest, IsBought) {
    TestStore::Use();
    Begin(90, false);
    Open(EWindow::TokenWnd);
    // The first tap leads to the window that sells the pass; the second one, below, pays.
    TapAndWait("buy");
    ReplyTo("ShopOrderVerify", PurchaseVerifyResponse{});
    // Sends the present season back unchanged apart from the purchase, so the points stay as they
    // were.
    ReplyTo("TokenRefresh", TokenRefreshResponse{.tokenInfo = pass.Info, .tokenBuy = true});
    TapAndWait("buy");
    EXPECT_EQ(Tip(), "Thank you! Your purchase is ready.");
    // The part with the button for paying goes once the pass is owned. Back then leads to the
    // pass, where the paid reward of level 1 now waits beside the free one.
    EXPECT_FALSE(IsSeen("bottom"));
    Back();
    EXPECT_TRUE(IsSeen("award"));
    EXPECT_FALSE(IsSeen("buy"));
}

// The payment is made but its check fails, so the pass is still offered. The check is repeated
// without a tap, and its success must remove the offer from the open window.
TEST_F(SeasonPassTest, IsNoLongerSoldOnceItsPaymentHasArrived) {
    Begin(90, false);
    Open(EWindow::TokenBuyWnd);
    TestStore::Use();
    ReplyTo("ShopOrderVerify", EErrorCode::ServerInnerError);
    TapAndWait("buy");
    errors.clear(); // which says why
    TapAndWait("ok");
    EXPECT_TRUE(IsSeen("bottom"));
    ReplyTo("ShopOrderVerify", PurchaseVerifyResponse{});
    // Long enough for the check to be sent again by itself.
    Run(16);
    EXPECT_FALSE(IsSeen("bottom"));
}

TEST_F(SeasonPassTest, AsksForTheNextSeasonNowAndThen) {
    Begin(90, false);
    Open(EWindow::TokenWnd);
    ReplyTo("TokenRefresh", EErrorCode::ServerInnerError);
    // Ends the season at once. A failed request must open no popup and be repeated later: one
    // falls within the first 9 seconds, the second within the 12 after them.
    pass.SeasonTime = Countdown(0);
    Run(9);
    EXPECT_EQ(TimesAsked("TokenRefresh"), 1);
    EXPECT_EQ(ui->currentPopupWindowCount(), 0);
    ReplyTo("TokenRefresh",
            TokenRefreshResponse{.tokenInfo = TokenInfo{.tokenSeasonTime = 1000, .tokenSeasonId = 2}});
    Run(12);
    EXPECT_EQ(TimesAsked("TokenRefresh"), 2);
    // The answer with season id 2 carries no points, so the progress starts from 0.
    EXPECT_EQ(pass.GetCurrentLevelVitality(), 0);
}

// The id changes from 1 to 2, which drops the purchase and the taken rewards. With 100 points
// level 1 is reached again: its free reward can be taken once more, its paid one can't.
TEST_F(SeasonPassTest, ASeasonThatBeginsDuringAMatchBeginsWithNothing) {
    Begin(90, true, {{kFree, 1}});
    pass.SetTokenInfo({.tokenVitality = 100, .tokenSeasonTime = 1000, .tokenSeasonId = 2});
    EXPECT_TRUE(pass.IsCanAward(TokenAwardType::Free, 1));
    EXPECT_FALSE(pass.IsCanAward(TokenAwardType::Buy, 1));
}

}

}
