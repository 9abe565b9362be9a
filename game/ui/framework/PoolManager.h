// Keeps cells of lists while nobody shows them, so that a list can be filled anew without building them.
#pragma once
#include "engine/scene/Object.h"
#include "game/core/service/Singleton.h"

namespace game {

class PoolManager : public Singleton<PoolManager> {
public:
    // Takes a cell with this layout out of the pool, or makes one: switched on, and last below `parent`.
    // Null if there is no such layout. Fill it whole: it still shows, and is connected to, what it was.
    engine::Object* AddItemFromPool(const std::string& layout, engine::Object* parent);
    // Puts a cell of this layout into the pool: switched off, it stays where it is until it is used again.
    void RemoveItemFromPool(const std::string& layout, engine::Object& item);
    void ClearData() { pools.clear(); }

private:
    std::map<std::string, std::vector<engine::Handle<engine::Object>>> pools; // by layout
};

}
