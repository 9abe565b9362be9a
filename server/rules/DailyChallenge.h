// Delivers attempts at the daily challenge that were bought with real money.
#pragma once
#include "common/records/DailyChallengeRecords.h"
#include "server/store/Visit.h"

namespace game::server {

ChallengeInfo DeliverTries(Visit& visit);

}
