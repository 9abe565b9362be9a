#pragma once
#include "common/tables/MatchTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

// A league on the way up: its lane, the end of a season there, and new balls.
class LadderTourItemView final : public View {
public:
    void SetData(const EloSeasonRewardData& config);
    void RefreshTexts();
    void Select(bool isOn) { selected->SetActive(isOn); }

private:
    void ShowBalls();

    const EloData* tier = nullptr;
    const SceneConfigData* lane = nullptr;
    Part<engine::Image> miniMap{this, "miniMap"};
    Part<engine::Text> alley{this, "alley"}, scene{this, "scene"}, coins{this, "coins"};
    Part<> selected{this, "selected"}, shapes{this, "shapes"}, cards{this, "cards"}, balls{this, "balls"},
        ballRow{this, "ballRow"};
};

}
