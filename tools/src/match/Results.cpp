#include "tools/src/match/Results.h"

#include "game/core/service/Module.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/ui/framework/WindowBase.h"
#include "tools/src/match/Touches.h"
#include "tools/stage/Offers.h"

using namespace engine;
using namespace game;

void OpenCards(Stage& stage) {
    for (const auto& card :
         PartOf(EWindow::MatchResult, "cards").Children()) { // which stay when they are open
        if (FindControl("again")) return;                    // all are open, or it is the loser's result
        stage.TapAndWait(*card, 0.8f, "card");
        stage.Run(3);
        stage.TapAndWait(PartOf(EWindow::MatchResult, "title"), 1, "cards"); // the reward has been seen
    }
}

namespace {

// The first player sends a stamp, and the second one sees it.
bool Talk(Stage& stage, int side) {
    if (side == 0) return Press(stage, "talk") && Press(stage, "EmojiPicture");
    const auto isSeen = [] {
        const WindowBase* result = FrontWindow(EWindow::MatchResult);
        return result && PartOf(result->Owner(), "remoteEmoji").IsActive();
    };
    if (!stage.RunUntil(isSeen, 20)) return false;
    stage.TakePicture("heard");
    return true;
}

// Only the winner gets a card. Who has lost watches a video to stay in the cup, if there is one.
bool GoOnInCup(Stage& stage) {
    const MatchResultResponse& result = Module<MatchInfoKeeper>::Instance()->matchResult.value();
    const bool hasWon = result.win && result.counts;
    if (PartOf(EWindow::MatchResult, "card1").IsActive() != hasWon) return false;
    const char* button = FindControl("tourVideo") ? "tourVideo" : "confirm";
    if (!Press(stage, button) || !Comes(stage, EWindow::Tournament, 20)) return false;
    stage.TakePictureAfter(2, "cup");
    return true;
}

// After a bet, the winner's cards are gold at once, and a tap beside the price buys none.
bool BuyCard(Stage& stage) {
    const Object& result = NeedFront(EWindow::MatchResult);
    const Object& cards = PartOf(result, "cards");
    if (!cards.IsActive()) return true;
    const Object& first = ChildOf(cards, 0);
    stage.TapAndWait(PartOf(first, "price"), 4);
    stage.TapAndWait(PartOf(result, "title"), 1, "bought"); // the reward has been seen
    return PartOf(first, "item").IsActive();
}

// Where the next bet is made, and home.
bool SeeBalance(Stage& stage) {
    if (!Press(stage, "again") || !Comes(stage, EWindow::BowlingRaceBigWin, 10)) return false;
    stage.TakePictureAfter(2, "balance");
    if (!Press(stage, "close") || !Press(stage, "close") || !RefuseOffers(stage)) return false;
    stage.TakePicture("home");
    return true;
}

}

bool SeeResultOf(Stage& stage, int side, Meeting meeting) {
    if (meeting == Meeting::Friends) return Talk(stage, side);
    if (meeting == Meeting::Cup) return GoOnInCup(stage);
    if (meeting == Meeting::Bet) return BuyCard(stage) && SeeBalance(stage);
    return true; // nothing is special after the others
}
