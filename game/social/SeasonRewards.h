// What the leagues of the ladder bring at the end of a season, and how windows show that: as lines of text,
// or as pictures.
#pragma once
#include "common/records/RewardRecords.h"
#include "common/tables/MatchTables.h"
#include "common/tables/ShopTables.h"
#include "engine/scene/Object.h"

namespace game {

struct SeasonRewards {
    std::vector<Item> items;        // the coins first
    const BoxData* chest = nullptr; // may be missing in the tables
};
inline constexpr int kAnyPlace = 100; // one without a special chest
// What a place in a league brings. `league` is the id of an EloData: the league's level, which players know,
// is one more.
SeasonRewards SeasonRewardsOf(int league, int place = kAnyPlace);

// Replaces the children of `parent` by lines: for the chest, then for shards, the last ones first, then for
// all other rewards. `coins` is the term by which coins are called.
void ShowRewardLines(engine::Object& parent, const std::vector<RewardItem>& rewards, engine::Vec2 size,
                     const char* coins = "coin", const BoxData* chest = nullptr);

// Replaces the children of `parent` by pictures, each with its number: for the chest, and for all rewards
// but coins. `cell` is the layout of a picture.
void ShowRewardPictures(engine::Object& parent, const SeasonRewards& rewards, const char* cell);
std::string SeasonText(int season); // "Season 6"

}
