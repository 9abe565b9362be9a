#pragma once
#include "common/records/ChallengeRecords.h"

namespace game {

struct ChallengeAnswer : ChallengeRequest {
    bool isAway = false; // the game refuses by itself: its player is busy, and hasn't said no
    DERIVED_FIELDS(ChallengeRequest, isAway)
};

}
