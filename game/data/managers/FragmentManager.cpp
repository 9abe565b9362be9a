#include "game/data/managers/FragmentManager.h"

#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"

namespace game {

void FragmentManager::InitData(const std::vector<FragmentSingleItem>& items) {
    fragments.clear();
    for (const FragmentSingleItem& item : items) fragments[item.id] = item;
}

void FragmentManager::RefreshData(const FragmentSingleItem& item) {
    auto [owned, isNew] = fragments.try_emplace(item.id, item);
    if (!isNew) owned->second.exp += item.exp;
    if (owned->second.exp <= 0) fragments.erase(owned);
    SignalMgr::Raise<EGameEvent::OnGetNewEquipment>();
}

int FragmentManager::IsShowRedDot() const {
    return int(std::ranges::count_if(fragments, [](auto& entry) {
        const auto* row = FindRow<FragmentData>(entry.first);
        return row && entry.second.exp >= row->compoundNum;
    }));
}

}
