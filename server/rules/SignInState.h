// What the replies to sign-in and heartbeat tell of features that have routes of their own too.
#pragma once
#include "common/records/ChallengeRecords.h"
#include "common/records/LoginRecords.h"
#include "server/store/Visit.h"

namespace game::server {

ShopInfoResponse ShopOf(Visit& visit);
// A bit for each question that isn't open now: at most one is, a day, and none for beginners.
int ClosedQuestions(Visit& visit);

TokenInfo SeasonPassOf(Visit& visit);
void BuySeasonPass(Visit& visit); // of this season, or the next one that isn't paid for
// What was reached in earlier seasons and never collected. A letter tells of it.
void GiveRestOfSeasonPass(Visit& visit);

ServerActivityData ActivitiesOf(Visit& visit);
std::int64_t WonInBets(Visit& visit);
InviteData InvitationsOf(Visit& visit);
std::vector<PlayerInfo> ChallengersOf(Visit& visit, ChallengeType type); // whom the player hasn't answered

}
