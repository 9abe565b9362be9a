// The reward cards after a match, of which players open some: how good they are, and what the next one costs.
#pragma once
#include "common/Find.h"
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"
#include "common/tables/MatchTables.h"

#include <algorithm>
#include <vector>

namespace game {

// The best class among the balls that lie under the cards. `equipment`: the table of all balls.
inline EquipQuality BestClass(const std::vector<Item>& cards, const std::vector<EquipmentData>& equipment) {
    EquipQuality best{};
    for (const Item& card : cards) {
        if (card.type == EItemType::Card) { // any ball of a class, which is its id
            best = std::max(best, EquipQuality(std::clamp(card.id, 0, int(EquipQuality::S))));
        } else if (card.type == EItemType::Equip) {
            const EquipmentData* row = FindBy(equipment, card.id, &EquipmentData::id);
            if (row) best = std::max(best, row->equipQuality);
        }
    }
    return best;
}

// The price of the next gold card after so many were opened, the free one included. Null: there is none.
inline const MatchRewardCostData* NextCardPrice(const std::vector<MatchRewardCostData>& rows, int opened) {
    return opened < std::ssize(rows) ? &rows[opened] : nullptr;
}

}
