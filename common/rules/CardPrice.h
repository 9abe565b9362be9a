// Reward cards after a match: the best ball among them, and what opens the next one.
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

// Of the gold card that follows so many opened ones, the free one included. Null: no more can be opened.
inline const MatchRewardCostData* NextCardPrice(const std::vector<MatchRewardCostData>& rows, int opened) {
    return opened < std::ssize(rows) ? &rows[std::size_t(opened)] : nullptr;
}

}
