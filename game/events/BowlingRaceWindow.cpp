// The ways to compete: bets, cups and levels. Those that are open come first.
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
        Module<UserInfoKeeper>::Instance()->BigWinTotalReward = 1'284'500;
        Module<TournamentDataKeeper>::Instance()->SetTournamentInfo({.id = 3});
    }

private:
    // Opened with true, it leads on to the bet.
    void OnEnterBegin(const std::any& data) override {
        background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
        Setup();
        topBar->SetupPlayerInfo();
        topBar->UpdateAchievementDot();
        topBar->UpdateMailDot();
        leadsOn = false;
        if (const bool* toBet = OpenedWith<bool>(data)) leadsOn = *toBet;
    }
    void OnEnterEnd(const std::any&) override {
        if (std::exchange(leadsOn, false)) UIManager::Instance().ShowWindow(EWindow::BowlingRaceBigWin);
    }

    void Setup() {
        for (auto& [feature, entry] : {std::pair<Features, Object*>{Features::SingleLevel, levels.Get()},
                                       {Features::Torments, tournament.Get()},
                                       {Features::MATCH_START, bigwin.Get()}})
            if (UserFeatureManager::Instance().IsUnlocked(feature)) entry->SetSiblingIndex(0);
    }

    bool leadsOn = false;
    Part<Image> background{this, "background"};
    Part<TopBar> topBar{this, "topbar"};
    Part<> bigwin{this, "bigwin"}, tournament{this, "tournament"}, levels{this, "levels"};
};
REGISTER_WINDOW(BowlingRace, BowlingRaceWindow, Page, "BowlingRace", "赛事界面")

}
