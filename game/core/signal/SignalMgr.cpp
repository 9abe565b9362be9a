#include "game/core/signal/SignalMgr.h"

#include "engine/base/Log.h"
#include "game/core/util/TypeName.h"

namespace game {

SignalMgr::Slot& SignalMgr::SlotOf(EGameEvent signal) {
    static std::array<Slot, std::size_t(EGameEvent::Max)> slots;
    return slots.at(std::size_t(signal));
}

void SignalMgr::ThrowWrongType(EGameEvent signal, const std::type_info& settled) {
    throw engine::Fault(engine::Concat("Signal ", int(signal), " has other arguments: ", TypeName(settled)));
}

}
