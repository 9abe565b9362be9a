#include "game/ui/framework/PoolManager.h"

#include "engine/scene/Layout.h"

using namespace engine;

namespace game {

Object* PoolManager::AddItemFromPool(const std::string& layout, Object* parent) {
    auto& pool = pools[layout];
    std::erase_if(pool, [](auto& item) { return !item; }); // gone with their windows
    if (pool.empty()) return Instantiate(layout, parent, true);
    Object* item = pool.front().Get();
    pool.erase(pool.begin());
    item->SetParent(parent, false);
    item->SetAsLastSibling();
    item->SetActive(true);
    return item;
}

void PoolManager::RemoveItemFromPool(const std::string& layout, Object& item) {
    item.SetActive(false);
    auto& pool = pools[layout];
    const bool isThere = std::ranges::find(pool, Handle<Object>(item)) != pool.end();
    if (!isThere) pool.push_back(item);
}

}
