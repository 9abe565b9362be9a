// Tries of the daily challenge that are sold for real money.
#pragma once
#include "common/records/DailyChallengeRecords.h"
#include "server/store/Visit.h"

namespace game::server {

ChallengeInfo DeliverTries(Visit& visit);

}
