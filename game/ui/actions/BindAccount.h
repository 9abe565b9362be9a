// Links the player's account to one at another provider, such as a social network.
#pragma once
#include "game/core/settings/Preferences.h"

#include <functional>

namespace game {

// Signs in there, links both accounts, and tells the player the result. On success `done` is called, even if
// the window that asked for it has closed: the account has changed by then.
void BindAccount(ELoginType type, std::function<void()> done);

}
