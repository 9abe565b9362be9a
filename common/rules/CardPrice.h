// What opens a gold card after a match.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"
#include "common/tables/MatchTables.h"

#include <algorithm>
#include <vector>

namespace game {

// The best class of ball in a row of cards.
inline EquipQuality BestClass(const std::vector<Item>& cards, const std::vector<EquipmentData>& equipment) {
    EquipQuality best{};
    for (const Item& card : cards) {
        const auto row = card.type == EItemType::Equip
                             ? std::ranges::find(equipment, card.id, &EquipmentData::id)
                             : equipment.end();
        if (row != equipment.end())
            best = std::max(best, row->equipQuality);
        else if (card.type == EItemType::Card)
            best = std::max(best, EquipQuality(std::clamp(card.id, 0, int(EquipQuality::S))));
    }
    return best;
}

// The same for each card of the row. Null: they can't be opened.
inline const MatchRewardCostData* GoldCardPrice(const std::vector<MatchRewardCostData>& rows,
                                                EquipQuality best) {
    const auto price = std::ranges::find(rows, best, &MatchRewardCostData::quality);
    return price == rows.end() ? nullptr : &*price;
}

}
