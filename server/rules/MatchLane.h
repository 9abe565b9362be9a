// The lane of a match, as both games set it up, to check throws there, and to let sparring partners throw.
#pragma once
#include "common/lane/ThrowSimulation.h"
#include "common/records/CommonRecords.h"
#include "common/tables/MatchTables.h"
#include "server/store/Tuning.h"

namespace game::server {

class ServerTables;

struct MatchLane {
    const SceneConfigData* scene = nullptr; // the hall; LaneOf always finds one
    const PinLayoutData* layout = nullptr;  // null: the usual triangle
    EquipItem pins;                         // that the thrower plays with; set by those who need them
    float pinGap = 0;                       // metres
};

MatchLane LaneOf(const ServerTables& tables, int configId, int pinShape); // ids of EloData and PinLayoutData
std::vector<StandingPin> PlacePins(const MatchLane& lane, int standing);  // `standing`: a mask of pins
float StartOf(const MatchLane& lane, const Tuning& tuning); // how far along the lane balls start

}
