// Links the player's account to one at another provider, such as a social network.
#pragma once
#include "game/core/settings/Preferences.h"

#include <functional>

namespace game {

// Signs in there, links both accounts and tells the result. On success, calls `done`, even if the window
// that asked for it has closed.
void BindAccount(ELoginType type, std::function<void()> done);

}
