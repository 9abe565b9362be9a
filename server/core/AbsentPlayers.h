#pragma once
#include "server/core/Connections.h"
#include "server/store/Store.h"

namespace game::server {

// Forgets what the lobby notes of players who have gone, but for searches and matches. Does so now and then,
// however often it is called.
void ForgetAbsent(Store& store, const Connections& connections);

}
