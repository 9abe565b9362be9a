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
        stage.Tap(*card);
        stage.Run(0.8f);
        stage.TakePicture("card");
        stage.Run(3);
        stage.Tap(PartOf(EWindow::MatchResult, "title")); // the reward has been seen
        stage.Run(1);
        stage.TakePicture("cards");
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
    stage.Run(2);
    stage.TakePicture("cup");
    return true;
}

// After a bet, the winner's cards are gold at once, and a tap beside the price buys none.
bool BuyCard(Stage& stage) {
    const Object& result = NeedFront(EWindow::MatchResult);
    const Object& cards = PartOf(result, "cards");
    if (!cards.IsActive()) return true;
    const Object& first = ChildOf(cards, 0);
    stage.Tap(PartOf(first, "price"));
    stage.Run(4);
    stage.Tap(PartOf(result, "title")); // the reward has been seen
    stage.Run(1);
    stage.TakePicture("bought");
    return PartOf(first, "item").IsActive();
}

// Where the next bet is made, and home.
bool SeeBalance(Stage& stage) {
    if (!Press(stage, "again") || !Comes(stage, EWindow::BowlingRaceBigWin, 10)) return false;
    stage.Run(2);
    stage.TakePicture("balance");
    if (!Press(stage, "close") || !Press(stage, "close") || !RefuseOffers(stage)) return false;
    stage.TakePicture("home");
    return true;
}

}

bool SeeResultOf(Stage& stage, int side, Meeting meeting) {
    switch (meeting) {
    case Meeting::Friends:
        return Talk(stage, side);
    case Meeting::Cup:
        return GoOnInCup(stage);
    case Meeting::Bet:
        return BuyCard(stage) && SeeBalance(stage);
    case Meeting::Search:
    case Meeting::Club:
    case Meeting::Older:
    case Meeting::PartnerAgain:
        break;
    }
    return true;
}
