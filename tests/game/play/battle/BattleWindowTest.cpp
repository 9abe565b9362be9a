#include "game/play/battle/BattleWindow.h"
#include "common/records/ProfileRecords.h"
#include "common/rules/ScoreKeeper.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/play/battle/UIScoreRow.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

TEST_F(GameWindowTest, AMatchShowsTotalsAndTheOpponentsProfile) {
    Module<MatchInfoKeeper>::Instance()->singleLevelId = -1;
    auto& window = static_cast<BattleWindow&>(Open(EWindow::Battle));
    EXPECT_EQ(TextOf("remotePlayer/total"), "0");
    BowlingScoreKeeper scores(3);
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

    for (const char* opponent : {"Ann", "Ben"}) {
        Open(EWindow::Battle);
        received.clear();
        ReplyTo("UserGetPlayerInfo", ViewPlayerInfoResponse{PlayerInfo{.name = opponent}});
        for (int i = 0; i < 2; i++) {
            Tap("remotePlayer");
            Run(1);
            ASSERT_EQ(ui->Front()->WindowId(), EWindow::Profile);
            EXPECT_EQ(TextOf("name"), opponent);
            Back();
            Run(1);
        }
        EXPECT_EQ(std::ranges::count(received, "UserGetPlayerInfo", &Received::route), 1)
            << "asked once in a match";
    }
}

TEST_F(GameWindowTest, MarksOnTheScoreCardGrowByLaterThrows) {
    Module<MatchInfoKeeper>::Instance()->singleLevelId = -1;
    auto& window = static_cast<BattleWindow&>(Open(EWindow::Battle));
    constexpr int kSeven = 0b1111111, kThree = 0b1110000000, kAll = 0b1111111111;
    BowlingScoreKeeper scores(3);
    for (auto [round, index, pins] :
         {std::tuple{1, 1, kSeven}, {1, 2, kThree}, {2, 1, kAll}, {3, 1, kSeven}}) {
        scores.SetScoreMask(round, index, pins);
        window.ShowThrowScore(EPlayer::LocalPlayer, round, index, scores, false);
        Run(3);
    }
    std::vector<std::string> cards;
    for (const UIScoreRow* row : window.Owner().AllInChildren<UIScoreRow>(true)) {
        std::string& card = cards.emplace_back();
        for (const auto& round : row->Owner().FindDeep("cells")->Children())
            card += round->Find("total")->Need<engine::Text>().Shown() + ' ';
    }
    EXPECT_THAT(cards, testing::Contains("20 17 7 "));
}

}
