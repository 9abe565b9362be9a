// The two boards of RankWindow, of which one is seen: the player's league, or any other ranking.
#pragma once
#include "engine/canvas/ScrollView.h"
#include "engine/tween/Tween.h"
#include "game/social/RankRows.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/ListView.h"

namespace game {

using RankTap = std::function<void(const PlayerRankData& data, engine::Object& row)>;

// The player's league: who goes up after this season, who stays and who goes down. When the player has
// another place than the last time, their row walks there, past the others.
class LeagueBoardView final : public View {
public:
    RankTap tapped; // a player's row; set it before Show
    engine::Event<> timeOver;

    void OnCreate() override;
    // Without `walks`, the player's row is at its new place at once.
    void Show(const RankData& ranking, double secondsLeft, bool walks);

private:
    void Fill(const RankData& ranking);
    void AddBorder(const char* style); // between those who go up, stay and go down
    void ShowName();

    // Places are those of the ranking, from 1 on.
    void Walk(int from, int to);
    void PutRows(float ownPlace, int from, int to);
    void ScrollTo(float place);
    float HeightOf(float place) const;

    void OnLevels(); // opens the popup with all leagues

    int level = 1;                                    // of the league; 1 is the lowest
    std::vector<engine::Handle<engine::Object>> rows; // by place, without the borders between them
    std::vector<float> heights;                       // where each of them lies in the list
    engine::Tween walking;
    Part<engine::Image> badge{this, "badge"};
    Part<engine::Text> name{this, "name"};
    Part<CountdownLabel> time{this, "time"};
    Part<engine::Button> levels{this, "levels", &LeagueBoardView::OnLevels};
    Part<engine::ScrollView> list{this, "list"};
    Part<> empty{this, "empty"}, own{this, "own"};
    Part<RankNewItemView> selfNewRankItemView{this, "ownRow"};
};

// A ranking of players by their rating or cups, of clubs, or of nations. Above it stand last season's first
// three.
class RankBoardView final : public View {
public:
    RankTap tapped; // a player's row; set it before Show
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
