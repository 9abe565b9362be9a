#include "game/play/DominoBowlingPlay.h"

#include "game/play/battle/BattleTipUI.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

// `rackCentre`: where the middle of the rack is on other lanes.
static engine::Vec3 DominoSpot(int pin, engine::Vec3 rackCentre, const LaneAxes& lane) {
    const GameConfiguration& config = Tuning();
    return GameUtil::DominoPinPosition(rackCentre, lane, pin, BowlingPlayConfig().pinGap,
                                       config.pinHorizonGap, config.pinVerticalGap);
}

LaneSetup DominoBowlingPlay::DescribeLane() const {
    LaneSetup setup = FunPlay::DescribeLane();
    setup.pinCount = Tuning().dominoPinCount;
    setup.uprightPin = kUprightActivityPin;
    setup.isLongField = true;
    setup.pinsBefore = -DominoSpot(setup.pinCount - 1, {}, {}).z; // the last pin is the nearest
    return setup;
}

void DominoBowlingPlay::OnSceneLoadedSetup() {
    FunPlay::OnSceneLoadedSetup();
    RegularBowlingScene& lane = *RegularBowlingScene::Instance();
    lane.parsePinPos = [&lane](int pin) {
        return std::optional(DominoSpot(pin, lane.Geometry().endPoint, lane.Axes()));
    };
}

void DominoBowlingPlay::NewThrow() {
    FunPlay::NewThrow();
    ShowScore();
}

void DominoBowlingPlay::CheckThrowResult() {
    RegularPlay::CheckThrowResult();
    pinsDown += fallenCount;
    GameLog::Log(engine::Concat("Round ", currentRound, " score ", fallenCount));
    Tips().Score(fallenCount);
    ShowScore();
}

}
