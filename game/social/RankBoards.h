// The two faces of the page of rankings. Both tell which player was tapped.
#pragma once
#include "engine/canvas/ScrollView.h"
#include "engine/tween/Tween.h"
#include "game/social/RankRows.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/ListView.h"

namespace game {

using RankTap = std::function<void(const PlayerRankData& data, engine::Object& row)>;

// The player's league: who goes up, stays and goes down. The player's own row walks to a new place.
class LeagueBoardView final : public View {
public:
    RankTap tapped;
    engine::Event<> timeOver;

    void OnCreate() override;
    void Show(const RankData& ranking, double timeLeft, bool walks);

private:
    void Fill(const RankData& ranking);
    void ShowName();
    void AddBorder(const char* style);
    void Walk(int from, int to);
    void PutRows(float own, int from, int to);
    float TopOf(float place) const;
    void OnLevels();

    int level = 1;
    std::vector<engine::Handle<engine::Object>> rows; // without what lies between them
    std::vector<float> places;                        // where they come to rest
    engine::Tween walking;
    Part<engine::Image> badge{this, "badge"};
    Part<engine::Text> name{this, "name"};
    Part<CountdownLabel> time{this, "time"};
    Part<engine::Button> levels{this, "levels", &LeagueBoardView::OnLevels};
    Part<engine::ScrollView> list{this, "list"};
    Part<> empty{this, "empty"}, own{this, "own"};
    Part<RankNewItemView> selfNewRankItemView{this, "ownRow"};
};

// Players by their rating or cups, clubs or nations, below last season's first three.
class RankBoardView final : public View {
public:
    RankTap tapped;
    engine::Event<> timeOver, claims;

    void OnCreate() override;
    void Show(const RankData& ranking, double timeLeft);

private:
    void OnTip();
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
