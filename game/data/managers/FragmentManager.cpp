/*
 * Keeps the amount of each fragment that the player owns, in a map by id, and compares it with the
 * fragment table. InitData replaces the whole map; RefreshData adds a change to it and raises a
 * signal. The queries go through the table's rows, so they find nothing before the tables are
 * loaded.
 */
#include "game/data/managers/FragmentManager.h"

#include "common/Find.h"
#include "common/records/ServerLine.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"

namespace game {

// None before the tables are loaded.
static const std::vector<FragmentData>& FragmentRows() {
    // Static, because the function returns a reference that must outlive the call.
    static const std::vector<FragmentData> none;
    const auto hub = Module<GameDataHub>::Instance();
    return hub ? hub->GetAllData<FragmentData>() : none;
}

void FragmentManager::InitData(const std::vector<FragmentSingleItem>& items) {
    fragments.clear();
    for (const FragmentSingleItem& item : items) fragments[item.id] = item;
}

void FragmentManager::RefreshData(const FragmentSingleItem& item) {
    // A new entry already holds the amount from the item; only an existing one is added to, up to
    // the cap.
    auto [owned, isNew] = fragments.try_emplace(item.id, item);
    if (!isNew) owned->second.exp = std::min(owned->second.exp + item.exp, kHighestAmount<int>);
    // The amount may be negative: 5 owned and a change of -5 leave 0, and the entry is removed.
    if (owned->second.exp <= 0) fragments.erase(owned);
    SignalMgr::Raise<EGameEvent::OnGetNewEquipment>();
}

int FragmentManager::Count(int fragmentId) const {
    const FragmentSingleItem* owned = FindIn(fragments, fragmentId);
    return owned ? owned->exp : 0;
}

int FragmentManager::IsShowRedDot() const {
    return int(std::ranges::count_if(FragmentRows(), [this](auto& row) { return IsEnough(row); }));
}

const FragmentData* FragmentManager::GetFragmentData() const {
    // The first row in the table's order that passes; null if none does.
    return FindBy(FragmentRows(), true, [this](auto& row) { return IsEnough(row); });
}

std::vector<FragmentManager::Group> FragmentManager::Groups() const {
    using enum EFragmentType;
    // All five groups are returned, even those that stay empty.
    std::vector<Group> groups{{Common, "pieces_general", {}},
                              {Weight, "weight_ball", {}},
                              {Speed, "speed_ball", {}},
                              {Size, "size_ball", {}},
                              {Trail, "trail_ball", {}}};
    for (const FragmentData& row : FragmentRows()) {
        EFragmentType type = Common;
        if (!row.isCommon) {
            const auto* ball = FindRow<EquipmentData>(row.equipmentId);
            // Fragments of a package ball are listed only if the player has some. Rows whose ball
            // isn't found are left out.
            if (!ball || (ball->isPackageBall && Count(row.id) == 0)) continue;
            // The cast below relies on both enums using the same numbers.
            static_assert(int(Weight) == int(EBallType::Weight) && int(Trail) == int(EBallType::Trail));
            type = EFragmentType(ball->ballType);
        }
        // The groups point to the table's rows, so they must not outlive them.
        if (Group* group = FindBy(groups, type, &Group::type)) group->fragments.push_back(&row);
    }
    return groups;
}

}
