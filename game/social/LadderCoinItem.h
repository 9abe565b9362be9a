// What leagues bring at the end of a season.
#pragma once
#include "common/records/RewardRecords.h"
#include "common/tables/MatchTables.h"
#include "common/tables/ShopTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

// All that a place in a league brings, the coins first. The best places get more of them.
struct SeasonRewards {
    std::vector<Item> items;
    const BoxData* chest = nullptr;
};
inline constexpr int kAnyPlace = 100;
SeasonRewards SeasonRewardsOf(int league, int place = kAnyPlace); // an EloData row

// A line for the chest and for each reward: first the shards, the last ones first, then all others.
void ShowRewardLines(engine::Object& parent, const std::vector<RewardItem>& rewards, engine::Vec2 size,
                     const char* coins = "coin", const BoxData* chest = nullptr);

// Each of them as a picture with its number, without the coins.
void ShowRewardPictures(engine::Object& parent, const SeasonRewards& rewards, const char* cell);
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
