// What SeasonRewardWindow shows to players outside of leagues: first a page with last season's rating and
// what it has brought, then one with the new rating.
#pragma once
#include "common/records/SeasonRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class SeasonScoreView final : public View {
public:
    engine::Event<> turned; // to the second page
    engine::Event<> closed; // the player has seen both

    void Show(const SeasonRewardInfo& info); // the first page, on which the cards are still hidden
    void RevealCards();
    bool IsAtNewScore() const { return isAtNewScore; }
    void GoOn() { ok->Click(); }

private:
    void OnOk();

    bool isAtNewScore = false; // the second page is seen
    Part<> first{this, "first"}, second{this, "second"};
    Part<engine::Text> oldLeague{this, "oldLeague"}, oldScore{this, "oldScore"}, coins{this, "coins"},
        score{this, "score"};
    Part<engine::Image> oldBadge{this, "oldBadge"}, before{this, "before"}, now{this, "now"};
    Part<engine::ScrollView> cards{this, "cards"};
    Part<engine::Button> ok{this, "ok", &SeasonScoreView::OnOk};
};

}
