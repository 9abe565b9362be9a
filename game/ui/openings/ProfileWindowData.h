#pragma once
#include "common/records/ProfileRecords.h"

namespace game {

// Without data, the profile is the player's own.
struct ProfileWindowData {
    ViewPlayerInfoResponse player; // whose profile is shown
};

void ShowProfile(const std::string& userId); // as the server knows that player

}
