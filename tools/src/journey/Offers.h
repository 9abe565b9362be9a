#pragma once
#include "tools/stage/Stage.h"

// From the lobby: buys a gift bag, the package that follows it, a subscription and a pack of the day. False, and told,
// when something wasn't there.
bool BuyOffers(Stage& stage);
