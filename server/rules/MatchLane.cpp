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
    const std::vector<engine::Vec3> grid = InitPinsPos(lane.pinGap);
    std::vector<int> spots; // of the grid, for each of the ten pins; none: the triangle
    if (lane.layout) spots = lane.layout->shape;
    std::ranges::sort(spots);
    const auto placeOf = [&](int pin) {
        return pin < int(spots.size()) ? grid.at(std::size_t(spots[std::size_t(pin)]))
                                       : GameUtil::GetPinPosition(kRackCentre, {}, pin, lane.pinGap);
    };
    std::vector<StandingPin> pins;
    for (int pin = 0; pin < kPinCount; pin++)
        if (GameUtil::IsBitMasked(standing, pin)) pins.push_back({pin, placeOf(pin)});
    return pins;
}

float StartOf(const MatchLane& lane, const Tuning& tuning) {
    return kRackCentre.z - tuning.bowling.laneDistance + lane.scene->ballPos;
}

}
