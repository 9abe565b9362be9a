/*
 * Changes values in a package, starts servers that hand it out, and leads a guest through the
 * lobby, one match and the turn of the season. The steps are chained with &&, so the first that
 * fails ends the chapter and the later ones never run. They also build on each other: each leaves
 * the stage where the next begins, and the board and profile are seen a second time after the
 * season has changed.
 */
#include "tools/src/journey/OtherHalf.h"

#include "engine/scene/World.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/src/journey/FirstDays.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/ChangedPackage.h"
#include "tools/stage/Offers.h"

#include <cstdio>

using namespace engine;
using namespace game;

namespace {

// Waits for the window to be in front, then gives it 1.5 seconds more before the picture, which
// would else show it half open. On failure the picture "lost" shows what was there instead.
bool Opens(Stage& stage, EWindow id) {
    constexpr float kLongest = 20, kComplete = 1.5f; // seconds
    if (stage.RunUntil([&] { return IsFront(id); }, kLongest)) {
        stage.Run(kComplete);
        stage.TakePicture(NameOf(id));
        return true;
    }
    stage.TakePicture("lost");
    std::fprintf(stderr, "%s doesn't open.\n", NameOf(id));
    return false;
}

// A ball opens by itself, without the one in use beside it.
bool SeeBall(Stage& stage) {
    constexpr Look kBall[] = {{"=ball_apricot"}};
    constexpr Look kClose[] = {{"close"}};
    if (!GoTo(stage, ELobbyPage::Equip)) return false;
    stage.TakePicture("balls");
    return LookAt(stage, kBall) && Opens(stage, EWindow::EquipBallPopup) && LookAt(stage, kClose);
}

// Offers are refused on arrival in the lobby and again after the profile is closed, so that none
// covers the next touch.
bool SeeBoardAndProfile(Stage& stage) {
    constexpr Look kProfile[] = {{"topbar/player", "profile"}, {"close"}};
    if (!GoTo(stage, ELobbyPage::Rank)) return false;
    stage.TakePicture("board");
    return GoTo(stage, ELobbyPage::LobbyPlay) && RefuseOffers(stage) && LookAt(stage, kProfile) &&
           RefuseOffers(stage);
}

// The lane is that of the player's rating: none is chosen.
bool PlayClassicMatch(Stage& stage) {
    constexpr Look kPlay[] = {{"modes/play"}};
    constexpr Look kCard[] = {{"card1/card", "card"}};
    constexpr Look kLeave[] = {{"bottom/leave"}};
    // The card is touched after a win alone; after a defeat the left side of || is true and LookAt
    // isn't called for it.
    return LookAt(stage, kPlay) && PlayMatch(stage) &&
           (!Module<MatchInfoKeeper>::Instance()->matchResult->win || LookAt(stage, kCard)) &&
           LookAt(stage, kLeave) && RefuseOffers(stage);
}

// The former rating, then the new one.
bool BeginSeason(Stage& stage, StageServers& servers) {
    constexpr Look kBack[] = {{"back"}};
    constexpr Look kNewSeason[] = {{"ok", "new-season"}, {"ok"}};
    // Read before the game quits, while its keeper still holds the running season.
    const double left = Module<UserInfoKeeper>::Instance()->seasonUpdateRemain.Left();
    World::Quit();
    stage.Run(0);
    // One second past the end: with 3600 seconds left the servers go 3601 further ahead, so the
    // guest comes back to a season that is over.
    servers.ahead += left + 1;
    StartAsKnownGuest([] {});
    return Opens(stage, EWindow::BowlingChallenge) && LookAt(stage, kBack) && // a new day's
           Opens(stage, EWindow::SeasonReward) && LookAt(stage, kNewSeason) && RefuseOffers(stage);
}

}

bool PlayWithOtherValues(Stage& stage) {
    constexpr int kMatches = 6; // a chest would fall from the sky after more
    // Declared before the servers, which get its path, so it is destroyed after them.
    ChangedPackage package;
    package.Set("Operation", "tag", "0");
    package.Set("Operation", "displayCompareToggle", "false");
    for (const char* field : {"subscriptionSwitch", "antiAddictionSwitch", "isAmerica"})
        package.Set("Operation", field, "true");
    StageServers servers(StageServers::Outside::Nobody, package.path);
    stage.BeginChapter("other values");
    servers.StartAsKnownGuest(kMatches);
    if (!RefuseOffers(stage) || !FollowNews(stage) || !RefuseOffers(stage)) return false;
    stage.TakePicture("lobby");
    return SeeBall(stage) && SeeBoardAndProfile(stage) && PlayClassicMatch(stage) &&
           BeginSeason(stage, servers) && SeeBoardAndProfile(stage);
}
