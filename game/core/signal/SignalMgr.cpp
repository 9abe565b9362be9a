/*
 * Keeps one shared slot per signal in a fixed table; a mismatch of argument types ends in a fault
 * that names the slot's type.
 */
#include "game/core/signal/SignalMgr.h"

#include "engine/base/Log.h"
#include "game/core/util/TypeName.h"

namespace game {

std::shared_ptr<SignalMgr::Slot>& SignalMgr::SlotOf(EGameEvent signal) {
    static std::array<std::shared_ptr<Slot>, std::size_t(EGameEvent::Max)> slots;
    return slots.at(std::size_t(signal));
}

// The signal's slot must be filled already: it is dereferenced here.
void SignalMgr::ThrowWrongType(EGameEvent signal) {
    const Slot& slot = *SlotOf(signal);
    throw engine::Fault(
        engine::Concat("Signal ", int(signal), " has other arguments: ", TypeName(typeid(slot))));
}

}
