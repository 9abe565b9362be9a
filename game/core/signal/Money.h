#pragma once
#include "game/core/signal/SignalMgr.h"

namespace game {

// For whoever gives or takes money, once the player has the new amounts: top bars count to them.
inline void RaiseMoneyChanged(bool instant = false) {
    SignalMgr::Raise<EGameEvent::CoinChanged>(instant);
    SignalMgr::Raise<EGameEvent::CashChanged>(instant);
}

}
