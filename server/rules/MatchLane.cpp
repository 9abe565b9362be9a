#include "server/rules/MatchLane.h"

#include "common/lane/PinSpots.h"
#include "common/lane/ThrowUtil.h"
#include "engine/base/Guard.h"
#include "server/store/ServerTables.h"

namespace game::server {

MatchLane LaneOf(const ServerTables& tables, int configId, int pinShape) {
    const auto* league = tables.Find<EloData>(configId);
    MatchLane lane{.scene = league ? tables.Find<SceneConfigData>(league->sceneId) : nullptr,
                   .layout = tables.Find<PinLayoutData>(pinShape)};
    if (!lane.scene) throw engine::Fault("a match without a lane");
    lane.pinGap = PinGapOf(lane.scene->pinGap, tables.tuning.bowling);
    return lane;
}

std::vector<StandingPin> PlacePins(const MatchLane& lane, int standing) {
    std::vector<int> spots;
    if (lane.layout) spots = lane.layout->shape;
    std::ranges::sort(spots);
    const std::vector<engine::Vec3> grid = InitPinsPos(lane.pinGap);
    std::vector<StandingPin> pins;
    for (int i = 0; i < kPinCount; i++)
        if (GameUtil::IsBitMasked(standing, i))
            pins.push_back({i, i < int(spots.size())
                                   ? grid.at(std::size_t(spots[std::size_t(i)]))
                                   : GameUtil::GetPinPosition(kRackCentre, {}, i, lane.pinGap)});
    return pins;
}

float StartOf(const MatchLane& lane, const Tuning& tuning) {
    return kRackCentre.z - tuning.bowling.laneDistance + lane.scene->ballPos;
}

}
