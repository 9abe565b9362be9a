/*
 * Visits the league and its players, and then lets a season end while the game runs. Both ways go
 * by tables of touches where the controls are known beforehand, and by searching what is in sight
 * where they aren't: which row can be touched, or how many rewards come. SeeSeasonEnd moves the
 * clock of the running game and doesn't start it anew.
 */
#include "tools/src/journey/Ranks.h"

#include "engine/base/Clock.h"
#include "engine/scene/Object.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/Hands.h"

using namespace game;

namespace {

constexpr Looks kLeague = {
    {"=lobby_league"}, {"levels", "league-rewards"}, {"right", "league-next"}, {"close"}};
constexpr Looks kPlayer = {{"bubbles/view", "league-profile"}, {"close", "league"}};

// The first in the list who isn't out of sight.
bool TouchPlayer(Stage& stage) {
    // One row in sight leads to its parent, whose children are then tried in order; those with
    // another name aren't players.
    const engine::Object* first = FindSeen("LeagueRow");
    if (!first) return Fail(stage, "The league is empty.");
    for (const auto& row : first->Parent()->Children()) {
        if (row->name != first->name || !IsTouchable(*row)) continue;
        stage.TapAndWait(*row, 1, "league-player");
        return true;
    }
    return Fail(stage, "No player of the league can be touched.");
}

// Touches whatever comes between the season's reward and the lobby.
bool ReturnToLobby(Stage& stage) {
    constexpr int kMostTaps = 30;
    const auto isThere = [] { return IsInFront(EWindow::MainPage); };
    for (int taps = 0; !isThere() && taps < kMostTaps; taps++) {
        if (const engine::Object* close = FindSeen("close"))
            stage.Tap(*close); // an offer
        else
            stage.Tap(engine::Vec2{100, 100}); // rewards, which close wherever they are touched
        stage.Run(1);
    }
    return isThere();
}

}

bool SeeRanks(Stage& stage) {
    return GoTo(stage, ELobbyPage::Rank) && LookAt(stage, kLeague) && TouchPlayer(stage) &&
           LookAt(stage, kPlayer);
}

bool SeeSeasonEnd(Stage& stage) {
    constexpr float kPatience = 20, kSettled = 2; // seconds
    // Kept before the clock moves, since the check below needs the old number: from season 4 only
    // 5 will do, even when the reward's window is there.
    const int season = Player().eloSeason;
    engine::Clock::Advance(float(Player().seasonUpdateRemain.Left()));
    const auto isTold = [] { return FrontWindow(EWindow::SeasonReward); };
    if (!stage.RunUntil(isTold, kPatience) || Player().eloSeason != season + 1)
        return Fail(stage, "The season's end brought nothing.");
    stage.TakePictureAfter(kSettled, "season-reward");
    const engine::Object* get = FindSeen("get");
    if (!get) return Fail(stage, "The season's reward can't be taken.");
    stage.TapAndWait(*get, kSettled, "season-chest");
    // The result is kept until after the picture, so that a failed return leaves one, too.
    const bool isBack = ReturnToLobby(stage);
    stage.TakePicture("season-new");
    return isBack;
}
