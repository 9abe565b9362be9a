#include "tools/src/journey/Ranks.h"

#include "engine/base/Clock.h"
#include "engine/scene/Object.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/journey/FirstDays.h"
#include "tools/src/journey/Looks.h"

#include <cstdio>

using namespace game;

namespace {

constexpr Look kLeague[] = {
    {"=lobby_league"}, {"levels", "league-rewards"}, {"right", "league-next"}, {"close"}};
constexpr Look kPlayer[] = {{"bubbles/view", "league-profile"}, {"close", "league"}};

// The first that isn't out of sight.
bool TouchPlayer(Stage& stage) {
    const engine::Object* first = FindSeen("LeagueRow");
    if (!first) return false;
    for (const auto& row : first->Parent()->Children()) {
        if (row->name != first->name || !IsTouchable(*row)) continue;
        stage.Tap(*row);
        stage.Run(1);
        stage.TakePicture("league-player");
        return true;
    }
    return false;
}

}

bool SeeRanks(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::Rank)) return false;
    return LookAt(stage, kLeague) && TouchPlayer(stage) && LookAt(stage, kPlayer);
}

bool SeeSeasonEnd(Stage& stage) {
    constexpr float kPatience = 20, kSettled = 2; // seconds
    const UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    const int season = player.eloSeason;
    engine::Clock::Advance(float(player.seasonUpdateRemain.Left()));
    const auto isTold = [] {
        const WindowBase* front = UIManager::Instance().Front();
        return front && front->WindowId() == EWindow::SeasonReward && front->IsInteractable();
    };
    if (!stage.RunUntil(isTold, kPatience) || player.eloSeason != season + 1) {
        stage.TakePicture("lost");
        std::fputs("The season's end brought nothing.\n", stderr);
        return false;
    }
    stage.Run(kSettled);
    stage.TakePicture("season-reward");
    stage.Tap(*FindSeen("get"));
    stage.Run(kSettled);
    stage.TakePicture("season-chest");
    const auto isOver = [] { return UIManager::Instance().Front()->WindowId() == EWindow::MainPage; };
    for (int taps = 0; !isOver() && taps < 30; taps++) {
        if (const engine::Object* close = FindSeen("close"))
            stage.Tap(*close); // an offer
        else
            stage.Tap(engine::Vec2{100, 100});
        stage.Run(1);
    }
    stage.TakePicture("season-new");
    return isOver();
}
