// A row of LadderTourWindow: a league with its lane, what a season there brings, and the balls that are new
// there.
#pragma once
#include "common/tables/MatchTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class LadderTourItemView final : public View {
public:
    void SetData(const EloSeasonRewardData& config);
    void RefreshTexts();                                  // in the player's language
    void Select(bool isOn) { selected->SetActive(isOn); } // it is the player's league

private:
    void ShowBalls();

    const EloData* tier = nullptr;         // the league
    const SceneConfigData* lane = nullptr; // null if the tables lack it: then there is nothing to show
    Part<engine::Image> miniMap{this, "miniMap"};
    Part<engine::Text> alley{this, "alley"}, scene{this, "scene"}, coins{this, "coins"};
    Part<> selected{this, "selected"}, shapes{this, "shapes"}, cards{this, "cards"}, balls{this, "balls"},
        ballRow{this, "ballRow"};
};

}
