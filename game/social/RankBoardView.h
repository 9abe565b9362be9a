// The board of RankWindow for any ranking but the player's league: of players by their rating or cups, of
// clubs, or of nations, for which the window has no tab yet. Above it stand last season's first three.
#pragma once
#include "game/social/RankRows.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/ListView.h"

namespace game {

class RankBoardView final : public View {
public:
    RankTap tapped; // a row, which may be a club's; set it before Show
    engine::Event<> timeOver;
    engine::Event<> claims; // the player wants the reward for their club's place last season

    void OnCreate() override;
    void Show(const RankData& ranking, double secondsLeft);

private:
    void ShowOwn();
    void ShowWinners();
    void OnTip(); // explains the ranking
    void OnAward() { claims.Raise(); }

    RankData shown;
    Part<CountdownLabel> time{this, "time"};
    Part<LastTopPlayerItemView> first{this, "first"}, second{this, "second"}, third{this, "third"};
    Part<LastTopNationItemView> firstNation{this, "firstNation"}, secondNation{this, "secondNation"},
        thirdNation{this, "thirdNation"};
    Part<ListView> list{this, "list"};
    Part<> noWinners{this, "noWinners"}, empty{this, "empty"}, own{this, "own"},
        formerClub{this, "formerClub"};
    Part<RankItemView> selfRankItemView{this, "ownRow"};
    Part<engine::Button> tip{this, "tip", &RankBoardView::OnTip},
        award{this, "award", &RankBoardView::OnAward};
    Part<BubblePopupWindow> tipBubble{this, "tipBubble"};
};

}
