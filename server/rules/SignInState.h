// What the replies to sign-in and heartbeat tell of features that have routes of their own too.
#pragma once
#include "common/records/ChallengeRecords.h"
#include "common/records/LoginRecords.h"
#include "server/store/Visit.h"

namespace game::server {

// In LaterRoutes.cpp until their features come.
ShopInfoResponse ShopOf(Visit& visit);
TokenInfo SeasonPassOf(Visit& visit);
ServerActivityData ActivitiesOf(Visit& visit);

InviteData InvitationsOf(Visit& visit);
std::vector<PlayerInfo> ChallengersOf(Visit& visit, ChallengeType type); // whom the player hasn't answered

}
