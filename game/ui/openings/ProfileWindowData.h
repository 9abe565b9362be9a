// What the window about a player is opened with. Without data it is about the player of this game.
#pragma once
#include "common/records/ProfileRecords.h"

namespace game {

struct ProfileWindowData {
    ViewPlayerInfoResponse player;
};

// Asks the server about a player, and opens the window with its answer, on whatever page.
void ShowProfile(const std::string& userId);

}
