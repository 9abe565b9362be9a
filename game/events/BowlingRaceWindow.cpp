// The race: here players choose between bets, cups and levels. Each is a BowlingRaceItem; those that are
// open come first.
#include "engine/canvas/Image.h"
#include "game/core/service/Module.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

class BowlingRaceWindow final : public WindowBase {
public:
    static void FillSample() {
        Player().BigWinTotalReward = 1'284'500;
        Cups().SetTournamentInfo({.id = 3});
    }

private:
    // Opened with true after a bet, it leads on to the next one.
    void OnEnterBegin(const std::any& data) override {
        background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
        MoveOpenOnesUp();
        topBar->SetupPlayerInfo();
        topBar->UpdateAchievementDot();
        topBar->UpdateMailDot();
        const bool* toBet = OpenedWith<bool>(data);
        leadsToBet = toBet && *toBet;
    }
    void OnEnterEnd(const std::any&) override {
        if (!leadsToBet) return;
        leadsToBet = false;
        UIManager::Instance().ShowWindow(EWindow::BowlingRaceBigWin);
    }

    // The last one that moves is on top.
    void MoveOpenOnesUp() {
        MoveUpIfOpen(Features::SingleLevel, *levels);
        MoveUpIfOpen(Features::Torments, *tournament);
        MoveUpIfOpen(Features::BigWin, *bigwin);
    }
    static void MoveUpIfOpen(Features feature, Object& entry) {
        if (UserFeatureManager::Instance().IsUnlocked(feature)) entry.SetSiblingIndex(0);
    }

    bool leadsToBet = false;
    Part<Image> background{this, "background"};
    Part<TopBar> topBar{this, "topbar"};
    Part<> bigwin{this, "bigwin"}, tournament{this, "tournament"}, levels{this, "levels"};
};
REGISTER_WINDOW(BowlingRace, BowlingRaceWindow, Page, "BowlingRace", "赛事界面")

}
