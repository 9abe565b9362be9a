// Tries of the daily challenge that are sold for real money.
#pragma once
#include "common/records/DailyChallengeRecords.h"
#include "server/store/Visit.h"

namespace game::server {

constexpr int kTriesProduct = 22; // an IdentifierData row
ChallengeInfo DeliverTries(Visit& visit);

}
