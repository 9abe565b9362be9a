// To the daily challenge and the fun modes.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// Which tries are left today.
struct TriesRequest {
    RequestPlayer requestPlayer;
    bool nothingThrown = false; // in the one that was begun last, which the player has left
    FIELDS(requestPlayer, nothingThrown)
};

}
