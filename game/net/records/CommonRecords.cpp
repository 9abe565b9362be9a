#include "game/net/records/CommonRecords.h"

#include "game/data/tables/GameDataHub.h"

namespace game {

namespace {

const GlobalConfigData& Scales() {
    static const GlobalConfigData none;
    const GlobalConfigData* config = FindRow<GlobalConfigData>(0);
    return config ? *config : none;
}

}

EBallType EquipItem::GetBallType() const {
    const EquipmentData* equipment = FindRow<EquipmentData>(id);
    return equipment && equipment->equipType == EquipType::Ball ? equipment->ballType : EBallType::Weight;
}

bool EquipItem::EnableEffect() const {
    const EquipmentData* equipment = FindRow<EquipmentData>(id);
    return equipment && level >= equipment->unlockEffLevel;
}

bool EquipItem::operator<(const EquipItem& other) const {
    return std::tie(quality, level, id, uuid) < std::tie(other.quality, other.level, other.id, other.uuid);
}

float EquipAttributeInfo::GetRealWeight(int points) { return float(points - Scales().minWeight) * 0.5f + 16; }
float EquipAttributeInfo::GetRealSpeed(int points) { return float(points - Scales().minSpeed) * 0.25f + 50; }
float EquipAttributeInfo::GetRealSize(int points) { return float(points - Scales().minSize) / 3 + 24; }
float EquipAttributeInfo::GetRealTrail(int points) { return float(points - Scales().minTrail) / 3 + 40; }
float EquipAttributeInfo::RealTotalSpeed() { return GetRealSpeed(Scales().maxSpeed); }
float EquipAttributeInfo::RealTotalTrail() { return GetRealTrail(Scales().maxTrail); }

}
