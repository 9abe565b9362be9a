// Each design table writes its rewards in its own way. Here they get one form: Give(visit, PrizesOf(row)).
#pragma once
#include "common/records/RewardRecords.h"
#include "common/tables/AllTables.h"
#include "server/store/Visit.h"

namespace game::server {

struct Prize {
    enum class Kind {
        Item,
        Timed, // pins, for `num` hours or, below 0, for good. Anything else is as an Item
        Chest,
        ShardsOfBall // shards of a random ball of the class `id`
    };

    EItemType type{}; // of an Item or what is Timed
    int id = 0;  // the row of the thing or chest; for cards and ShardsOfBall the class; for money nothing
    int num = 1; // how many; 0: nothing at all
    Kind kind{};

    static Prize Chest(int id, int num = 1) { return {{}, id, num, Kind::Chest}; }
};
using Prizes = std::vector<Prize>;

Prizes PrizesOf(const FreeRewardData& row);
Prizes PrizesOf(const SevenRewardData& row);
Prizes PrizesOf(const AchievementData& row);
Prizes PrizesOf(const WheelData& row);
Prizes PrizesOf(const SingleGameRewardData& row);
Prizes PrizesOf(const LimitedPackData& row);
Prizes PrizesOf(const GiftData& row);
Prizes PrizesOf(const PlacardData& row, bool isPaid);
Prizes PrizesOf(const EloSeasonRewardData& row, const GlobalConfigData& config);
Prizes PrizesOf(const LadderRewardData& row);
Prizes PrizesOf(const TournamentConfigData& row, int stage, const GlobalConfigData& config);
Prizes PrizesOf(const std::vector<Item>& items);

struct Given {
    std::vector<RewardItem> items;
    std::vector<BoxItem> chests; // each with what was in it
};

// Opens chests at once. `times`: 2 for a reward that a video doubles.
Given Give(Visit& visit, const Prizes& prizes, int times = 1);

}
