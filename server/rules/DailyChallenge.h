// The daily challenge: one throw at a time, in the same hall and with the same few balls for everybody. Each
// day has some free tries; more are sold for real money, which is all that other rules need of it.
#pragma once
#include "common/records/DailyChallengeRecords.h"
#include "server/store/Visit.h"

namespace game::server {

ChallengeInfo DeliverTries(Visit& visit); // a set that was paid for

}
