// Asks how many tries the player has left today, in the daily challenge or in the fun modes.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct TriesRequest {
    RequestPlayer requestPlayer;
    // The player has left the last try before the first throw, and gets it back.
    bool nothingThrown = false;
    FIELDS(requestPlayer, nothingThrown)
};

}
