#include "game/ui/framework/PoolManager.h"

#include "engine/scene/Layout.h"

using namespace engine;

namespace game {

Object* PoolManager::AddItemFromPool(const std::string& layout, Object* parent) {
    auto& pool = pools[layout];
    std::erase_if(pool, [](auto& item) { return !item; }); // gone with their windows
    if (pool.empty()) return Instantiate(layout, parent, true);
    Handle<Object> item = pool.front();
    pool.erase(pool.begin());
    item->SetParent(parent, false);
    item->SetAsLastSibling();
    item->SetActive(true);
    return item.Get();
}

void PoolManager::RemoveItemFromPool(const std::string& layout, Object& item) {
    item.SetActive(false);
    auto& pool = pools[layout];
    if (std::find(pool.begin(), pool.end(), Handle<Object>(item)) == pool.end()) pool.push_back(item);
}

}
