// Tells everybody who shows the player's money that there is more or less of it.
#pragma once
#include "game/core/signal/SignalMgr.h"

namespace game {

// Whoever gives or takes money calls this once the player has the new amounts. The purses on the screen
// count up or down to them, or jump to them if `instant`.
inline void RaiseMoneyChanged(bool instant = false) {
    SignalMgr::Raise<EGameEvent::CoinChanged>(instant);
    SignalMgr::Raise<EGameEvent::CashChanged>(instant);
}

}
