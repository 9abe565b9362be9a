// Keeps cells that are out of use, so that a list can be filled anew without building them again.
#pragma once
#include "engine/scene/Object.h"
#include "game/core/service/Singleton.h"

namespace game {

class PoolManager : public Singleton<PoolManager> {
public:
    // A switched-on copy of the layout, one that was given back if there is any. Null without a layout.
    engine::Object* AddItemFromPool(const std::string& layout, engine::Object* parent);
    // Switches it off and keeps it where it is.
    void RemoveItemFromPool(const std::string& layout, engine::Object& item);
    void ClearData() { pools.clear(); }

private:
    std::map<std::string, std::vector<engine::Handle<engine::Object>>> pools;
};

}
