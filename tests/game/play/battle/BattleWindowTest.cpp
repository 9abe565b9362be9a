#include "game/play/battle/BattleWindow.h"
#include "common/records/ProfileRecords.h"
#include "common/rules/ScoreKeeper.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

TEST_F(GameWindowTest, AMatchShowsTotalsAndTheOpponentsProfile) {
    Module<MatchInfoKeeper>::Instance()->singleLevelId = -1;
    auto& window = static_cast<BattleWindow&>(Open(EWindow::Battle));
    EXPECT_EQ(TextOf("remotePlayer/total"), "0");
    BowlingScoreKeeper scores(3);
    scores.SetScoreMask(1, 1, 0b111);
    window.ShowThrowScore(EPlayer::RemotePlayer, 1, 1, scores, false);
    EXPECT_EQ(TextOf("remotePlayer/total"), "3");
    EXPECT_EQ(TextOf("localPlayer/total"), "0");

    ReplyTo("UserGetPlayerInfo", ViewPlayerInfoResponse{});
    for (int i = 0; i < 2; i++) {
        Tap("remotePlayer");
        Run(1);
        ASSERT_EQ(ui->Front()->WindowId(), EWindow::Profile);
        Back();
        Run(1);
    }
    EXPECT_EQ(std::ranges::count(received, "UserGetPlayerInfo", &Received::route), 1)
        << "asked once in a match";
}

}
