#include "common/lane/PinSpots.h"

#include "common/GameConstDefine.h"
#include "common/lane/LanePhysics.h"
#include "common/lane/ThrowTuning.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace game {

float PinGapOf(float ofHall, const BowlingPlayDataConfiguration& tuning) {
    return ofHall > 0 ? ofHall : tuning.pinGap;
}

std::vector<engine::Vec3> InitPinsPos(float pinInterval) {
    constexpr int kRows = 9, kMiddle = 4; // the middle row has nine spots, too; each row beside it one less
    std::vector<engine::Vec3> spots;
    for (int row = 0; row < kRows; row++) {
        const int fromMiddle = std::abs(row - kMiddle);
        const float left = (0.5f * float(fromMiddle) - kMiddle) * pinInterval;
        const float z = kRackCentre.z + GameConstDefine::COS_30 * float(row - kMiddle) * pinInterval;
        const int count = kRows - fromMiddle;
        for (int i = 0; i < count; i++) spots.push_back({left + float(i) * pinInterval, 0, z});
    }
    return spots;
}

std::optional<engine::Vec3> ParsePinPos(const std::vector<engine::Vec3>& spots, const PinSolution& layout,
                                        int index) {
    if (index < 0 || index >= int(layout.datas.size())) return {};
    const int spot = layout.datas[index].id;
    if (spot >= 0 && spot < int(spots.size())) return spots[spot];
    engine::LogError(engine::Format("Pin layout {0} names spot {1}", layout.index, spot));
    return {};
}

}
