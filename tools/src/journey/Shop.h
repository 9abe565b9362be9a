#pragma once
#include "tools/stage/Stage.h"

// Into the shop from the lobby, and buys one of each kind there. False, and told, when something wasn't
// there.
bool SeeShop(Stage& stage);
// Whatever is in the chest that opens now.
bool OpenChest(Stage& stage, const char* picture);
// A package, a gift bag, a subscription and daily packs, with a store where they are free.
bool PayForOffers(Stage& stage);
