#pragma once
#include "common/records/ProfileRecords.h"

namespace game {

struct ProfileWindowData {
    ViewPlayerInfoResponse player; // whose profile is shown
};

}
