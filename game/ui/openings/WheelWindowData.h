// What the windows of the wheels of fortune are opened with.
#pragma once
#include "common/records/WheelRecords.h"

namespace game {

struct WheelWindowData {
    EWheelType wheelType{}; // the wheel that is shown first
};

struct WheelRewardPreviewWindowData {
    EWheelType wheelType{}; // the wheel whose prizes are listed
};

}
