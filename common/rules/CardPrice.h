// What opens a gold card after a match, besides a video.
#pragma once
#include "common/tables/MatchTables.h"

#include <algorithm>
#include <vector>

namespace game {

// The row for the next card once `opened` are open. Free rows are for blue cards; null: there are no further
// ones.
inline const MatchRewardCostData* GoldCardPrice(const std::vector<MatchRewardCostData>& rows, int opened) {
    const auto from = rows.begin() + std::clamp(opened, 0, int(rows.size()));
    const auto price = std::find_if(
        from, rows.end(), [](const MatchRewardCostData& row) { return row.openType != ECardOpenType::Free; });
    return price == rows.end() ? nullptr : &*price;
}

}
