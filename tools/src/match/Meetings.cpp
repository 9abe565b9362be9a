#include "tools/src/match/Meetings.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/ScrollView.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/match/Friends.h"
#include "tools/src/match/Results.h"
#include "tools/src/match/Touches.h"
#include "tools/stage/Offers.h"

using namespace engine;
using namespace game;

bool IsMatchFound() { return NewMatchPlay::Current() != nullptr; }

namespace {

constexpr float kLongestSearch = 40; // seconds
constexpr int kMostTries = 20;       // of what may fail and is done again

// ---- on the ladder

// Searches again when a search has failed.
bool SearchOnLadder(Stage& stage, GameSide& mine) {
    const auto isSearching = [] { return FrontWindow(EWindow::MatchSearch) != nullptr; };
    const auto isAsked = [] { return FrontWindow(EWindow::MainPage) || FrontWindow(EWindow::MapChooseWnd); };
    if (!isSearching() && !RefuseOffers(stage)) return false;
    for (int searches = 0; !IsMatchFound(); searches++) {
        for (int taps = 0; !isSearching(); taps++) { // in the lobby, then in the hall
            if (taps == kMostTries || !stage.RunUntil(isAsked, 10)) return false;
            stage.Run(0.5f);
            mine.timing.Begin();
            stage.TapAndWait(PartOf(UIManager::Instance().Front()->Owner(), "play"), 0.5f);
        }
        stage.TakePicture("search");
        const auto isOver = [&] { return IsMatchFound() || isAsked(); };
        if (searches == kMostTries || !stage.RunUntil(isOver, kLongestSearch)) return false;
    }
    return true;
}

// ---- in a cup, and for a bet

// Searches again when a search has failed, which leads back to its page.
bool SearchFrom(Stage& stage, EWindow page, const char* button) {
    const auto isAsked = [page] { return FrontWindow(page) != nullptr; };
    for (int searches = 0; !IsMatchFound(); searches++) {
        if (searches == kMostTries || !stage.RunUntil(isAsked, 10) || !Press(stage, button)) return false;
        stage.TakePictureAfter(1, "search");
        if (!stage.RunUntil([&] { return IsMatchFound() || isAsked(); }, kLongestSearch)) return false;
    }
    return true;
}

bool EnterCup(Stage& stage) {
    constexpr int kCup = 2; // its card among the lobby's modes
    if (!RefuseOffers(stage)) return false;
    for (int card = 0; card < kCup; card++)
        if (!Press(stage, "right")) return false;
    stage.Run(1);
    const Object& cards = PartOf(EWindow::MainPage, "modes").Need<ScrollView>().Content()->Owner();
    stage.Tap(PartOf(ChildOf(cards, kCup), "play"));
    return SearchFrom(stage, EWindow::Tournament, "start");
}

// The players bet different sums, a few steps more than the least.
bool Bet(Stage& stage, int side) {
    Comes(stage, EWindow::MainPage, 20); // unless an offer stays in front of it, which is refused below
    stage.Run(2);
    OpenPage(stage, ELobbyPage::Social); // where a guide leads
    OpenPage(stage, ELobbyPage::LobbyPlay);
    if (!RefuseOffers(stage) || !Press(stage, "race")) return false;
    if (!Comes(stage, EWindow::BowlingRace, 5)) return false;
    stage.TakePictureAfter(1, "race");
    stage.Tap(PartOf(PartOf(EWindow::BowlingRace, "bigwin"), "play"));
    if (!Comes(stage, EWindow::BowlingRaceBigWin, 5)) return false;
    const int steps = side == 0 ? 3 : 4;
    for (int step = 0; step < steps; step++)
        if (!Press(stage, "plus")) return false;
    stage.TakePicture("bet");
    return SearchFrom(stage, EWindow::BowlingRaceBigWin, "play");
}

// ---- over HTTP

// By the makers' menu, which opens when a corner of the screen is held.
bool SearchOlder(Stage& stage) {
    constexpr float kHeldSeconds = 2.5f;
    if (!RefuseOffers(stage)) return false;
    const Object& trigger = PartOf(UIManager::Instance().Owner(), "logTrigger");
    const Vec2 place = Canvas::Main().ToScreen(trigger.Position());
    stage.Pull(place, place, kHeldSeconds);
    stage.Release();
    stage.TakePictureAfter(1, "makers");
    if (!Press(stage, "httpMatch")) return false;
    stage.TakePictureAfter(0.5f, "search");
    return stage.RunUntil(IsMatchFound, kLongestSearch);
}

}

bool Meet(Stage& stage, SharedTable& table, int side, Meeting meeting) {
    if (meeting == Meeting::Friends) return ChallengeAsFriends(stage, table, side);
    if (meeting == Meeting::Club) return ChallengeInClub(stage, table, side);
    if (meeting == Meeting::Cup) return EnterCup(stage);
    if (meeting == Meeting::Bet) return Bet(stage, side);
    if (meeting == Meeting::Older) return SearchOlder(stage);
    return SearchOnLadder(stage, table.games[side]);
}

// ---- once more

namespace {

// Watches a video for more cash, which some players are offered between two matches.
bool TakeLuckyReward(Stage& stage) {
    if (!Comes(stage, EWindow::LuckyReward, 1)) return true;
    stage.TakePicture("lucky");
    if (!Press(stage, "watch")) return false;
    stage.Run(2);
    stage.Tap(PartOf(UIManager::Instance().Front()->Owner(), "cash"));
    return true;
}

}

bool MeetAgain(Stage& stage, GameSide& mine, int side, Meeting meeting) {
    constexpr float kSecondsForCards = 10;
    const NewMatchPlay* last = NewMatchPlay::Current();
    stage.Run(side == 0 ? 3 : 1); // in either order
    // The winner has to open cards first. The other player waits meanwhile, or would meet a sparring partner.
    if (FindControl("again")) stage.Run(kSecondsForCards);
    OpenCards(stage);
    const auto goesOn = [&] { return NewMatchPlay::Current() != last && !FrontWindow(EWindow::MatchResult); };
    if (!Press(stage, "again") || !stage.RunUntil(goesOn, kLongestSearch) || !TakeLuckyReward(stage))
        return false;
    return meeting != Meeting::Search || SearchOnLadder(stage, mine);
}
