#include "tools/src/journey/Lobby.h"

#include "engine/canvas/ScrollView.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/src/journey/Steps.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Offers.h"

using namespace engine;
using namespace game;

namespace {

// ---- the challenge

// Its card is the last but one, which is two to the left of the first.
void OpenChallenge(Stage& stage) {
    for (int i = 0; i < 2; i++) stage.TapAndWait(NeedIn(EWindow::MainPage, "left"), 1);
    stage.TakePicture("ChallengeCard");
    const Object& cards = NeedIn(EWindow::MainPage, "modes").Need<ScrollView>().Content()->Owner();
    stage.Tap(PartOf(ChildOf(cards, -2), "play"));
}

}

bool PlayChallenge(Stage& stage) {
    Bowler bowler(stage);
    OpenChallenge(stage);
    if (!Follow(stage, {{EWindow::BowlingChallenge, "start"}}) ||
        !stage.RunUntil([&] { return bowler.IsAsked(); }, 20) || !bowler.Throw())
        return false;
    // Without a prize there is no result, and the challenge's page comes back.
    const auto isCounted = [] {
        return FrontWindow(EWindow::BowlingChallengeResult) || FrontWindow(EWindow::BowlingChallenge);
    };
    if (!stage.RunUntil(isCounted, 20)) return false;
    if (!FrontWindow(EWindow::BowlingChallenge) &&
        !Follow(stage, {{EWindow::BowlingChallengeResult, "collect"}}))
        return false;
    return Follow(stage, {{EWindow::BowlingChallenge, "back"}}) && RefuseOffers(stage);
}

namespace {

// ---- the pages

void SeeBehind(Stage& stage, const Object& tab, const std::string& name) {
    if (!tab.IsActive()) return;
    stage.TapAndWait(tab, 1, name);
    const Object* close = FindIn(EWindow::Quest, "close"); // a question how players like the game
    if (close) stage.TapAndWait(*close, 1);
}

}

bool SeePages(Stage& stage) {
    using enum ELobbyPage;
    // A guide leads to the friends first. A page that isn't open yet says so.
    for (ELobbyPage page : {Social, Rank, Equip, Shop, Social}) {
        const Object *tabs = FindIn(EWindow::MainPage, "tabs"), *pages = FindIn(EWindow::MainPage, "pages");
        if (!tabs || !pages) return false;
        const std::string name = NameOf(kLobbyTabs[std::size_t(page)].home);
        SeeBehind(stage, ChildOf(*tabs, int(page)), name);
        const auto inner = ChildOf(*pages, int(page)).AllInChildren<TabBar>(false); // the page's own tabs
        if (inner.empty()) continue;
        const auto& places = inner[0]->Owner().Children(); // which stay, whatever is touched
        for (std::size_t place = 0; place < places.size(); place++)
            if (int(place) != inner[0]->Current()) SeeBehind(stage, *places[place], name);
    }
    return true;
}

bool SeeProfiles(Stage& stage) {
    const std::initializer_list<Step> leaveProfile = {{EWindow::Profile, "close"}, {EWindow::MainPage}};
    stage.Tap(PartOf(NeedIn(EWindow::MainPage, "topbar"), "player"));
    if (!stage.RunUntil([] { return FindIn(EWindow::Profile, "balls"); }, 5)) return false;
    stage.Tap(ChildOf(NeedIn(EWindow::Profile, "balls"), 2));
    if (!Follow(stage, leaveProfile)) return false;
    stage.Run(1);
    stage.TapAndWait(ChildOf(NeedIn(EWindow::MainPage, "pageTabs"), -1), 1); // the friends
    const Object* friendRow = FindIn(EWindow::MainPage, "Friend");
    if (!friendRow) return false;
    stage.TapAndWait(PartOf(*friendRow, "avatar"), 1, "menu");
    stage.Tap(PartOf(PartOf(UIManager::Instance().Owner(), "bubbles"), "view"));
    return Follow(stage, leaveProfile);
}
