// The gifts that wait for the player.
#pragma once
#include "common/records/RewardRecords.h"
#include "engine/base/Entity.h"

namespace game {

class BonusWheelDataKeeper : public engine::Entity {
public:
    std::optional<BonusInfo> bonusInfo;
};

}
