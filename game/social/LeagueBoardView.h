// The board of RankWindow for the player's league: who goes up after this season, who stays and who goes
// down. When the player has another place than the last time, their row walks there, past the others.
#pragma once
#include "engine/canvas/ScrollView.h"
#include "engine/tween/Tween.h"
#include "game/social/RankRows.h"
#include "game/ui/framework/widgets/CountdownLabel.h"

namespace game {

class LeagueBoardView final : public View {
public:
    RankTap tapped; // a player's row; set it before Show
    engine::Event<> timeOver;

    void OnCreate() override;
    // Without `walks`, the player's row is at its new place at once.
    void Show(const RankData& ranking, double secondsLeft, bool walks);

private:
    void Fill(const RankData& ranking);
    // Between those who go up, stay and go down.
    void AddBorders(const PlayerRankData& above, const PlayerRankData& below);
    void ShowLeague();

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

}
