// What the sign-in reply tells of features that have routes of their own too.
#pragma once
#include "common/records/LoginRecords.h"
#include "server/store/Visit.h"

namespace game::server {

// In LaterRoutes.cpp until their features come.
ShopInfoResponse ShopOf(Visit& visit);
TokenInfo SeasonPassOf(Visit& visit);
ServerActivityData ActivitiesOf(Visit& visit);

}
