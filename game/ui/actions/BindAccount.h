#pragma once
#include "game/core/settings/Preferences.h"

#include <functional>

namespace game {

// Signs in to an external account, links it to the player's, and tells the player the result. `done` is
// called on success, even if the window has closed: the account has changed by then.
void BindAccount(ELoginType type, std::function<void()> done);

}
