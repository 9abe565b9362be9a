// The balls and pins that the player owns and uses, as the server last told it.
#pragma once
#include "common/records/CommonRecords.h"

#include <optional>
#include <vector>

namespace game {

class EquipDataKeeper : public engine::Entity {
public:
    std::vector<EquipItem> useEquipBallList; // taken along to a play
    std::optional<EquipItem> currentPin;
};

}
