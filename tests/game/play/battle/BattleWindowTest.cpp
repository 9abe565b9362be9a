/*
 * Plays a match in the battle window and reads the totals, names and score card from the texts on
 * the screen. The fixture marks the game as a match before any window opens. Its own score keeper
 * is filled first and then handed to ShowThrowScore, which brings the window up to date, so the
 * two calls belong together in this order.
 */
#include "game/play/battle/BattleWindow.h"
#include "common/records/ProfileRecords.h"
#include "common/rules/ScoreKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/play/battle/UIScoreRow.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

class BattleWindowTest : public GameWindowTest {
protected:
    BattleWindowTest() { Match().singleLevelId = -1; } // a match
    BattleWindow& OpenMatch() { return static_cast<BattleWindow&>(Open(EWindow::Battle)); }

    BowlingScoreKeeper scores{3};
};

TEST_F(BattleWindowTest, ShowsBothTotalsAndWhoseTurnItIs) {
    BattleWindow& window = OpenMatch();
    EXPECT_EQ(TextOf("remotePlayer/total"), "0");
    // Three bits are three fallen pins, hence the total of "3" below.
    scores.SetScoreMask(1, 1, 0b111);
    window.ShowOpponentTurnTip();
    EXPECT_TRUE(IsSeen("opponentTurn"));
    window.ShowThrowScore(EPlayer::RemotePlayer, 1, 1, scores, false);
    EXPECT_FALSE(IsSeen("opponentTurn")) << "the throw is over";
    EXPECT_EQ(TextOf("remotePlayer/total"), "3");
    EXPECT_EQ(TextOf("localPlayer/total"), "0");
    for (const std::string side : {"local", "remote"}) {
        EXPECT_EQ(TextOf("card/" + side + "/face/name"), TextOf(side + "Player/name"));
        EXPECT_NE(TextOf("card/" + side + "/face/name"), "");
    }
}

TEST_F(BattleWindowTest, AsksOnceInAMatchForTheOpponentsProfile) {
    for (const char* opponent : {"Ann", "Ben"}) {
        OpenMatch();
        // Emptied in each match, so the count below covers this one alone; the second opponent
        // shows that an answer isn't kept for the next match.
        received.clear();
        ReplyTo("UserGetPlayerInfo", ViewPlayerInfoResponse{PlayerInfo{.name = opponent}});
        for (int i = 0; i < 2; i++) {
            TapAndWait("remotePlayer");
            ASSERT_EQ(Front(), EWindow::Profile);
            EXPECT_EQ(TextOf("name"), opponent);
            Back();
            Run(1);
        }
        EXPECT_EQ(std::ranges::count(received, "UserGetPlayerInfo", &Received::route), 1);
    }
}

TEST_F(BattleWindowTest, MarksOnTheScoreCardGrowByLaterThrows) {
    BattleWindow& window = OpenMatch();
    // The lowest seven bits and the upper three share no pin and together make all ten, a spare.
    constexpr int kSeven = 0b1111111, kThree = 0b1110000000, kAll = 0b1111111111;
    for (auto [round, index, pins] :
         {std::tuple{1, 1, kSeven}, {1, 2, kThree}, {2, 1, kAll}, {3, 1, kSeven}}) {
        scores.SetScoreMask(round, index, pins);
        window.ShowThrowScore(EPlayer::LocalPlayer, round, index, scores, false);
        Run(3);
    }
    std::vector<std::string> cards;
    for (const UIScoreRow* row : window.Owner().AllInChildren<UIScoreRow>(true)) {
        std::string& card = cards.emplace_back();
        for (const auto& round : NeedDeep(row->Owner(), "cells").Children())
            card += NeedChild(*round, "total").Need<engine::Text>().Shown() + ' ';
    }
    // The spare counts 10 + 10 from the strike after it, the strike 10 + 7, and the open round 7.
    // Rounds 1 and 2 thus change after their own throws. Other rows are searched too, so it is
    // enough that one shows this.
    EXPECT_THAT(cards, testing::Contains("20 17 7 "));
}

}
