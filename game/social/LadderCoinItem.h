// What leagues bring at the end of a season.
#pragma once
#include "common/records/RewardRecords.h"
#include "common/tables/MatchTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

// What every place in the league brings, the coins first; the best places have more, and all have a chest.
std::vector<Item> SeasonRewardsOf(int league); // an EloData row

// A line for each kind of shards, the last ones first, and one for the coins. Other things have none.
void ShowRewardLines(engine::Object& parent, const std::vector<RewardItem>& rewards, engine::Vec2 size,
                     const char* coins = "coin");
std::string SeasonText(int season); // "Season 6"

// A league, as a page.
class LadderCoinItem final : public View {
public:
    void SetData(const LadderRewardData& row);
    void RefreshText();
    void SetTipEnabled(bool isOn); // that it is the player's
    engine::Object& Tip() const { return *here; }

private:
    int levelId = 1;
    Part<engine::Image> badge{this, "badge"};
    Part<engine::Text> league{this, "league"};
    Part<> lines{this, "lines"}, here{this, "here"};
};

}
