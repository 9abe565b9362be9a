/*
 * Checks the tournament window against what the server tells of a run: its stage, whether the last
 * match was won, and when the next free entry comes. Most tests put a run into the
 * TournamentDataKeeper, prepare the server's answer to the window's own request, open the window
 * and read its rows, button and progress. An answer has to be prepared before the step that asks
 * for it, and a later ReplyTo for the same route changes what the next request brings. Time is
 * moved on by Run, which also lets countdowns end.
 */
#include "common/records/MatchRecords.h"
#include "engine/canvas/Slider.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/makers/services/TestVideos.h"
#include "game/ui/openings/TournamentWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;

namespace game {

namespace {

class TournamentWindowTest : public GameWindowTest {
protected:
    // Changes the keeper's data directly, as news that arrives without the window having asked.
    static void Hear(const TournamentInfo& run) { // from the server
        Module<TournamentDataKeeper>::Instance()->SetTournamentInfo(run);
    }
    void OpenCup(const TournamentInfo& run) {
        Hear(run);
        // The window asks for the run when it opens. The same run is given as the answer, so that
        // this request does not change what the test has set up.
        ReplyTo("MatchGetTournamentInfo", run);
        Open(EWindow::Tournament);
        Run(0.5);
    }
    // Prepares an entry that succeeds. The player's coins are afterwards what the answer says, not
    // what the game works out.
    void LetEnter(int coinsLeft) {
        ReplyTo("MatchEnterTournament",
                TournamentEnterResponse{coinsLeft, 0, TournamentInfo{.id = 1, .stage = EStage::NotStart}});
    }
    // What each match of the cup shows, the first one first: won, lost, next or later.
    std::string Stages() {
        const auto signOf = [](const Object& row) {
            if (NeedDeep(row, "lost").IsActiveSelf()) return "L";
            if (NeedDeep(row, "next").IsActiveSelf()) return "N";
            return NeedDeep(NeedDeep(row, "money"), "owned").IsActiveSelf() ? "W" : ".";
        };
        std::string stages;
        // The rows come with the last match first, so each sign is put in front of those before
        // it: ".", ".", "N", "W" become "WN..".
        for (const auto& row : Find("stages").Children()) stages = signOf(*row) + stages; // the last on top
        return stages;
    }
    // The way on is looked for first, so a price is returned only while there is no start button.
    // The empty text stands for a run that is over or still moving on.
    std::string Button() { // the way on, or its price; nothing when there is none
        if (IsSeen("start")) return TextOf("start");
        return IsSeen("pay") ? TextOf("cost") : "";
    }
    float Progress() { return Find("progress").Need<Slider>().Value(); }
};

}

TEST_F(TournamentWindowTest, ShowsHowFarThePlayerIs) {
    using enum EStage;
    // `win` is the result of the match named by `stage`: First with a win gives "WN.." and Second
    // without one "WL..". Each match played fills a quarter of the bar, lost or won. A lost run
    // and a finished one both leave no button.
    const struct {
        EStage stage;
        bool win, isFree;
        float progress;
        const char *stages, *button;
    } cases[] = {
        {NotEnter, false, false, 0, "N...", "2,000"}, {NotEnter, false, true, 0, "N...", "Enter free"},
        {NotStart, false, false, 0, "N...", "Start"}, {First, true, false, .25f, "WN..", "Continue"},
        {Second, false, false, .5f, "WL..", ""},      {Fourth, true, false, 1, "WWWW", ""},
        {First, false, false, .25f, "L...", ""},
    };
    for (const auto& each : cases) {
        OpenCup({.id = 1, .enterFree = each.isFree, .stage = each.stage, .win = each.win});
        EXPECT_EQ(Stages(), each.stages);
        EXPECT_EQ(Button(), each.button) << each.stages;
        EXPECT_FLOAT_EQ(Progress(), each.progress);
        Back(1.5);
    }
}

TEST_F(TournamentWindowTest, WithoutAStoreCashBuysWhatItWouldSell) {
    constexpr int kForMoney = 3;
    OpenCup({.id = kForMoney, .freeEnterRemainTime = 7200});
    EXPECT_EQ(Button(), "120");
    // One less than the price of 120, so the payment must just fail.
    Player().cash = 119;
    TapAndWait("pay", 0.5);
    EXPECT_EQ(ui->currentPopupWindowCount(), 1) << "which says what is missing";
}

TEST_F(TournamentWindowTest, NobodyPaysForAFreeRun) {
    OpenCup({.id = 1, .freeEnterRemainTime = 5});
    EXPECT_EQ(Button(), "2,000");
    // Set after the window has opened, so the opening still sees the paid entry. The window asks
    // again when its five seconds have run out, and gets this.
    ReplyTo("MatchGetTournamentInfo", TournamentInfo{.id = 1, .enterFree = true});
    Run(6);
    EXPECT_EQ(Button(), "Enter free") << "midnight passes";
    Back(1.5);

    // Here the countdown ends while the window is closed, so it must not depend on the window to
    // run.
    Hear({.id = 1, .freeEnterRemainTime = 1});
    Run(2);
    Open(EWindow::Tournament);
    Run(0.5);
    EXPECT_EQ(Button(), "Enter free") << "it has passed in the lobby";
}

TEST_F(TournamentWindowTest, AFreeRunThatIsFreeNoMoreShowsItsPrice) {
    OpenCup({.id = 1, .enterFree = true});
    // The entry is refused, and the game then asks for the run again. Both answers are needed: the
    // first brings the tip, the second the price.
    ReplyTo("MatchEnterTournament", EErrorCode::GetBonusRewardError);
    ReplyTo("MatchGetTournamentInfo", TournamentInfo{.id = 1, .freeEnterRemainTime = 60});
    Tap("start"); // the clock has been set back
    Run(0.5);
    // The request says that the player expects a free run, so the server can refuse it instead of
    // charging a fee that was never shown.
    EXPECT_THAT(LastSent("MatchEnterTournament"), testing::HasSubstr(R"("expectsFree":true)"));
    EXPECT_EQ(Button(), "2,000");
    EXPECT_EQ(Tip(), "Not ready yet. Come back later!");
}

TEST_F(TournamentWindowTest, ComesBackOnTheNextDay) {
    OpenCup({.id = 1, .freeEnterRemainTime = 5, .isDayOver = true});
    EXPECT_EQ(Button(), "Back tomorrow");
    // Empties the list, so that what is in it after the tap can come from the tap alone.
    received.clear();
    TapAndWait("start", 0.5);
    EXPECT_TRUE(received.empty());
    ReplyTo("MatchGetTournamentInfo", TournamentInfo{.id = 1, .enterFree = true});
    Run(6);
    EXPECT_EQ(Button(), "Enter free");
    LetEnter(0);
    TapAndWait("start", 0.5);
    EXPECT_EQ(Front(), EWindow::MatchSearch);
}

TEST_F(TournamentWindowTest, NobodyPaysAgainForARunThatCameLate) {
    OpenCup({.id = 1, .freeEnterRemainTime = 60});
    EXPECT_EQ(Button(), "2,000");
    // The run reaches the keeper while the window shows a price. The button has to follow at once,
    // without a new request, or the player could pay a second time.
    Hear({.id = 1, .stage = EStage::NotStart});
    Run(0.1);
    EXPECT_EQ(Button(), "Start");
    EXPECT_FALSE(IsSeen("pay"));
}

TEST_F(TournamentWindowTest, NobodyGoesOnWithARunThatIsOver) {
    OpenCup({.id = 1, .stage = EStage::NotStart}); // its league is known from now on
    EXPECT_EQ(Button(), "Start");
    Back(1.5);
    // The keeper still holds the run that could be started, while the server now tells of none.
    // The window has to end up with the server's word.
    ReplyTo("MatchGetTournamentInfo", TournamentInfo{.id = 1, .freeEnterRemainTime = 60});
    Open(EWindow::Tournament);
    Run(1);
    EXPECT_EQ(Button(), "2,000");
}

TEST_F(TournamentWindowTest, MovesOnAfterAMatch) {
    const TournamentInfo run{.id = 1, .stage = EStage::Second, .win = true};
    Hear(run);
    ReplyTo("MatchGetTournamentInfo", run);
    // The flag says that the player comes from a match. The bar then starts below its new value
    // and moves there, and the button stays away until that is done.
    Open(EWindow::Tournament, ShowOption::Data(TournamentWindowData{true}));
    EXPECT_LT(Progress(), 0.5f);
    EXPECT_EQ(Button(), "");
    Run(1.5);
    EXPECT_FLOAT_EQ(Progress(), 0.5f);
    EXPECT_EQ(Stages(), "WWN.");
    EXPECT_EQ(Button(), "Continue");
}

TEST_F(TournamentWindowTest, AsksForTheFeeBeforeTheServer) {
    Player().UpdateCurrencies(100, 0);
    OpenCup({.id = 1});
    // Forgets the requests made by opening the window, so that just those caused by the tap are
    // counted.
    received.clear();
    TapAndWait("pay", 0.5);
    EXPECT_EQ(TimesAsked("MatchEnterTournament"), 0);
    // Closes what came up for the missing coins. The tournament window stays open below, and the
    // same button is pressed again with enough money.
    Back(1.5);
    Player().UpdateCurrencies(2500, 0);
    // The fee is 2,000, so 2,500 coins leave the 500 that the answer tells.
    LetEnter(500);
    TapAndWait("pay", 0.5);
    EXPECT_EQ(Player().coin, 500);
    EXPECT_EQ(Front(), EWindow::MatchSearch);
}

TEST_F(TournamentWindowTest, AVideoSavesALostRun) {
    // Puts the test videos in place before the result window opens, so that the tap below has
    // something to play.
    TestVideos::Use();
    ReplyTo("BattleGetOpponentEmojiList", GetOpponentEmojiResponse{});
    ReplyTo("BattleLeaveMatch", MatchLeaveResponse{});
    const TournamentInfo saved{.id = 1, .uuid = "run", .stage = EStage::First, .win = true};
    ReplyTo("MatchResetLastTournament", RestoreTournamentProgressResponse{saved});
    ReplyTo("MatchGetTournamentInfo", saved);
    // The run was lost in its second match and can be saved by a video. It has the same uuid as
    // the saved one, in which the first match is won and the second is still to come.
    Hear({.id = 1, .uuid = "run", .stage = EStage::Second, .canWatchAd = true});
    MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
    // The result window is opened without a match having been played, so the keeper is given the
    // kind and the result of one beforehand.
    match.matchType = EMatchType::Tournament;
    match.matchResult = MatchResultResponse{};
    Open(EWindow::MatchResult, {Windows::KindOf(EWindow::MatchResult).sample()});
    Run(3);
    TapAndWait("tourVideo", 3);
    EXPECT_EQ(Front(), EWindow::Tournament);
    // The lost second match is the next one again, and the win before it has been kept.
    EXPECT_EQ(Stages(), "WN..");
    EXPECT_EQ(Button(), "Continue");
}

}
