#include "tools/src/journey/OtherValues.h"

#include "engine/base/Concat.h"
#include "engine/scene/World.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tools/src/journey/Guides.h"
#include "tools/src/journey/Looks.h"
#include "tools/src/journey/Matches.h"
#include "tools/stage/ChangedPackage.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Offers.h"
#include "tools/stage/StageServers.h"

using namespace engine;
using namespace game;

namespace {

bool WaitForWindow(Stage& stage, EWindow id) {
    constexpr float kPatience = 20, kComplete = 1.5f; // seconds
    if (!stage.RunUntil([id] { return FrontWindow(id); }, kPatience))
        return Fail(stage, Concat(NameOf(id), " doesn't open."));
    stage.Run(kComplete);
    stage.TakePicture(NameOf(id));
    return true;
}

// A ball's window shows it alone, without the one in use beside it.
bool SeeBall(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::Equip)) return false;
    stage.TakePicture("balls");
    return LookAt(stage, {{"=ball_apricot"}}) && WaitForWindow(stage, EWindow::EquipBallPopup) &&
           LookAt(stage, {{"close"}});
}

bool SeeBoardAndProfile(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::Rank)) return false;
    stage.TakePicture("board");
    return GoTo(stage, ELobbyPage::LobbyPlay) && RefuseOffers(stage) &&
           LookAt(stage, {{"topbar/player", "profile"}, {"close"}}) && RefuseOffers(stage);
}

// The lane is that of the player's rating: none is chosen.
bool PlayClassicMatch(Stage& stage) {
    if (!LookAt(stage, {{"modes/play"}}) || !PlayMatch(stage)) return false;
    if (HasWonMatch() && !OpenFreeCard(stage)) return false;
    return LookAt(stage, {{"bottom/leave"}}) && RefuseOffers(stage);
}

// Comes back when the season is over. A window tells the former rating, then the new one.
bool BeginSeason(Stage& stage, StageServers& servers) {
    const double secondsLeft = Player().seasonUpdateRemain.Left();
    World::Quit();
    stage.Run(0);
    servers.ahead += secondsLeft + 1;
    StartAsGuest([] {});
    return WaitForWindow(stage, EWindow::BowlingChallenge) && // that of a new day
           LookAt(stage, {{"back"}}) && WaitForWindow(stage, EWindow::SeasonReward) &&
           LookAt(stage, {{"ok", "new-season"}, {"ok"}}) && RefuseOffers(stage);
}

}

bool PlayWithOtherValues(Stage& stage) {
    constexpr int kMatches = 6; // a chest would fall from the sky after more
    ChangedPackage package;
    package.Set("Operation", "tag", "0");                      // the classic ladder
    package.Set("Operation", "displayCompareToggle", "false"); // see SeeBall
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
