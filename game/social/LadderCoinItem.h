// A page of LadderCoinWnd: a league with its rewards.
#pragma once
#include "common/tables/MatchTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class LadderCoinItem final : public View {
public:
    void SetData(const LadderRewardData& row);
    void RefreshText();
    void SetTipEnabled(bool isOn);                // shows that this is the player's league
    engine::Object& Tip() const { return *here; } // what shows it

private:
    int levelId = 1; // 1 is the lowest league, whose EloData has the id 0
    Part<engine::Image> badge{this, "badge"};
    Part<engine::Text> league{this, "league"};
    Part<> lines{this, "lines"}, here{this, "here"};
};

}
