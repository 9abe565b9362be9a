#pragma once
#include "server/core/Connections.h"
#include "server/store/Store.h"

namespace game::server {

// Forgets what the lobby knows of players who aren't here any more. Does so now and then, however often it is
// called.
void ForgetAbsent(Store& store, const Connections& connections);

}
