// What a match has changed for the player, in the result (MatchResultWindow.cpp): one chip with points of the
// ladder or the club, one with coins or cash.
#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class ResultGains final : public View {
public:
    void Hide();
    void Show();             // of Match().matchResult, which must be there for all but Hide and ShowLeague
    void ShowCurrency();     // anew, when a subscription has changed it
    void ShowLeague(int id); // an EloData. Before Show, whose icon may be a club's

private:
    void ShowRatingChange(int change);
    void ShowClubPoints(int points);
    void ShowLostBet();
    static int SubscriptionBonus();

    Part<> eloChip{this, "eloChip"}, coinChip{this, "coinChip"};
    Part<engine::Image> eloIcon{this, "eloIcon"}, coinIcon{this, "coinIcon"};
    Part<engine::Text> eloChange{this, "eloChip/change"}, coinChange{this, "coinChip/change"};
};

}
