#pragma once
#include "common/records/WheelRecords.h"

namespace game {

struct WheelWindowData {
    EWheelType wheelType{}; // that is shown first
};

struct WheelRewardPreviewWindowData {
    EWheelType wheelType{};
};

}
