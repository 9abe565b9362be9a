// How a player's game answers the challenge of another player.
#pragma once
#include "common/records/ChallengeRecords.h"

namespace game {

struct ChallengeAnswer : ChallengeRequest {
    bool isAway = false; // the game has refused by itself, since its player is busy
    DERIVED_FIELDS(ChallengeRequest, isAway)
};

}
