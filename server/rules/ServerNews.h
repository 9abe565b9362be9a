// What a game hears before its player signs in: the server's routes, its news, and whether it is closed.
//
// When a damaged database has set all players back (SetBack.h), the news tell that for a day: on each device
// until somebody signs in there.
#pragma once
#include "server/rules/Mails.h"

namespace game::server {

// The letter about such a loss, if it is the first sign-in on this device since.
std::optional<Letter> HearOfLoss(Visit& visit, const std::string& deviceId);

}
