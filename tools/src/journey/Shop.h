// What players buy. False, and told, when something wasn't there.
#pragma once
#include "tools/stage/Stage.h"

// A TestStore or TestVideos, which the game has as long as this exists.
template <class Service> struct InUse {
    InUse() { Service::Use(); }
    ~InUse() { Service::End(); }
};

bool SeeShop(Stage& stage); // from the lobby; buys one of each kind for coins and cash, or for a video
// A package, a gift bag, a subscription and daily packs, with a store where they are free.
bool PayForOffers(Stage& stage);
// Touches the chest that opens now until all that it holds is seen.
bool OpenChest(Stage& stage, const std::string& picture);
bool OpenAndLeaveChest(Stage& stage, const std::string& picture);
