/*
 * Keeps one table of slots for the whole process, through which an id finds its entity. The
 * constructor takes a slot, Expire gives it back under the next generation, and Find returns the
 * pointer only while both numbers match.
 */
#include "engine/base/Entity.h"

#include "engine/base/Guard.h"

#include <deque>

namespace engine {

namespace {

struct Slot {
    Entity* entity = nullptr;
    std::uint32_t generation = 1;
};

struct SlotTable {
    std::vector<Slot> slots{1}; // the first one is that of empty handles
    std::deque<std::uint32_t> free;
};

SlotTable& Table() {
    static SlotTable* table = new SlotTable; // never freed: it outlives every static entity
    return *table;
}

}

Entity::Entity() {
    auto& [slots, free] = Table();
    if (free.empty()) {
        id.slot = std::uint32_t(slots.size());
        slots.emplace_back();
    } else {
        // The slot that was freed longest ago goes first, so generations rise slowly.
        id.slot = free.front();
        free.pop_front();
    }
    slots[id.slot].entity = this;
    id.generation = slots[id.slot].generation;
}

Entity::~Entity() { Expire(); }

bool Entity::IsAlive() const { return Find(id) == this; }

void Entity::Expire() {
    // The destructor comes here again after an explicit Expire; the slot must not be freed twice.
    if (!IsAlive()) return;
    auto& [slots, free] = Table();
    slots[id.slot].entity = nullptr;
    // From here on an id of {5, 1} fails, as slot 5 is at 2.
    slots[id.slot].generation++;
    free.push_back(id.slot);
}

Entity* Entity::Find(EntityId id) {
    const std::vector<Slot>& slots = Table().slots;
    if (id.slot >= slots.size() || slots[id.slot].generation != id.generation) return nullptr;
    return slots[id.slot].entity;
}

void ThrowEmptyHandle() { throw Fault("the object that this refers to has been destroyed"); }

}
