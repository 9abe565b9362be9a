#pragma once
#include "game/core/settings/Preferences.h"

#include <functional>

namespace game {

// Signs in to an account elsewhere and joins it to the one that plays. The player is told how it went; `done`
// follows when it has worked. It goes on when the window closes: the account has changed by then.
void BindAccount(ELoginType type, std::function<void()> done);

}
