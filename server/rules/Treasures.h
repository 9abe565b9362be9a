// The treasure of the week, the same for all players: a board of chests to open, or a ring of prizes to draw.
#pragma once
#include "common/records/ActivityRecords.h"
#include "server/store/Visit.h"

namespace game::server {

ServerActivityData ActivitiesOf(Visit& visit); // all that the game shows of it

}
