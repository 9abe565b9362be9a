// The lane of a match, as both games set it up.
#pragma once
#include "common/lane/ThrowSimulation.h"
#include "common/records/CommonRecords.h"
#include "common/tables/MatchTables.h"
#include "server/store/Tuning.h"

namespace game::server {

struct MatchLane {
    const SceneConfigData* scene = nullptr;
    const PinLayoutData* layout = nullptr; // null: the usual triangle
    EquipItem pins;
    float pinGap = 0;
};

inline constexpr engine::Vec3 kRackCentre{0, 0, 10.7f};

class ServerTables;
MatchLane LaneOf(const ServerTables& tables, int configId, int pinShape); // ids of EloData and PinLayoutData
std::vector<StandingPin> PlacePins(const MatchLane& lane, int standing);  // `standing`: a mask of pins
float StartOf(const MatchLane& lane, const Tuning& tuning);               // where balls start

}
