/*
 * Drives the bet window of the bowling race as a player would: it sets coins and a saved bet,
 * opens the window, holds or taps its buttons and reads the bet back as text. The saved bet has to
 * be stored before the window opens, and it stays in the settings from one opening to the next.
 * The bet is kept between 500 and what the player owns, and it follows when the coins change while
 * the window is open.
 */
#include "engine/base/Settings.h"
#include "engine/canvas/Control.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;

namespace game {

namespace {

class BowlingRaceTest : public GameWindowTest {
protected:
    // `saved`: the last bet, as settings hold it; empty: they stay as they are.
    void OpenBet(std::int64_t coins, const std::string& saved = "") {
        if (!saved.empty()) Settings::SetString(PlayerMark() + "UserBet", saved);
        Player().UpdateCurrencies(coins, 0);
        Open(EWindow::BowlingRaceBigWin);
    }
    std::string Bet() { return TextOf("bet"); }
    // Presses and releases the control itself, with time running in between, so that the repeated
    // steps of a long press take place.
    void Hold(const char* button, double seconds) {
        auto& control = Find(button).Need<Control>();
        control.OnPress({});
        Run(seconds);
        control.OnRelease({});
    }
};

}

TEST_F(BowlingRaceTest, OffersTheLastBetOrAllThatThePlayerHas) {
    // The case without a saved bet has to come first, since the later ones write the setting. A
    // saved 7,000 is cut to 3,000 when that is all there is, and 20 is raised to 500. With 100
    // coins the offer is still 500, the least bet.
    const struct {
        std::int64_t coins;
        const char *saved, *offered;
    } cases[] = {
        {10'000, "", "500"},          {10'000, "7000", "7,000"},
        {3'000, "7000", "3,000"},     {7'200, "7000", "7,000"},
        {7'000, "7000", "7,000"},     {10'000, "20", "500"},
        {100, "7000", "500"},         {200'000'000, "123456789", "123,456,789"},
        {10'000, "no number", "500"},
    };
    for (const auto& each : cases) {
        OpenBet(each.coins, each.saved);
        EXPECT_EQ(Bet(), each.offered);
        Back(1.5);
    }
}

TEST_F(BowlingRaceTest, AHeldButtonRunsInGrowingSteps) {
    OpenBet(1'000'000);
    Hold("plus", 0.1);
    EXPECT_EQ(Bet(), "1,000");
    // The press itself makes one step and the hold ten more: 1,000 + 11 * 500 = 6,500. The last
    // 0.1 seconds keep the release clear of the moment of a step.
    Hold("plus", 0.5 + 10 * 0.15 + 0.1);
    EXPECT_EQ(Bet(), "6,500") << "eleven steps of 500";
    Hold("mus", 0.1);
    EXPECT_EQ(Bet(), "6,000") << "a new press begins with small steps";
    Hold("mus", 4);
    EXPECT_EQ(Bet(), "500");
    EXPECT_FALSE(Find("mus").Need<Control>().IsInteractable()) << "the least";
    Tap("allIn");
    EXPECT_EQ(Bet(), "1,000,000");
    for (const char* raises : {"plus", "allIn"})
        EXPECT_FALSE(Find(raises).Need<Control>().IsInteractable()) << raises;
    EXPECT_EQ(TextOf("play/price/cost"), "1,000,000");
    Back(1.5);
    // No saved bet is given, so the one from before is offered again, although the player now has
    // three times as much.
    OpenBet(3'000'000);
    EXPECT_EQ(Bet(), "1,000,000");
}

TEST_F(BowlingRaceTest, NobodyBetsWhatIsNotThere) {
    OpenBet(100);
    // Long enough for many repeats, each of which could have opened another shop.
    Hold("plus", 3);
    EXPECT_EQ(ui->currentPopupWindowCount(), 1) << "the shop is offered once";
    Back(1.5);
    EXPECT_EQ(Bet(), "500");
    Player().UpdateCurrencies(5'000, 0);
    Tap("allIn");
    Player().UpdateCurrencies(2'000, 0); // spent elsewhere
    EXPECT_EQ(Bet(), "2,000");
    EXPECT_EQ(TextOf("play/price/cost"), "2,000");
    TapAndWait("play");
    EXPECT_EQ(TextOf("content"), "Spend 2,000 coins on this?") << "all that is left";
    Tap("ok");
    EXPECT_EQ(Module<MatchInfoKeeper>::Instance()->betCoin, 2000);
}

TEST_F(BowlingRaceTest, LeadsBackToTheBetAfterAMatch) {
    Open(EWindow::BowlingRace, ShowOption::Data(true));
    Run(1);
    EXPECT_EQ(Front(), EWindow::BowlingRaceBigWin);
    Back(2);
    EXPECT_EQ(Front(), EWindow::BowlingRace);
}

}
