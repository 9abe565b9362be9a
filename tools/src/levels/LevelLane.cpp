/*
 * Rolls balls down the game's own lane in equal physics steps and tells which pins fall, or which
 * throws would get past the obstacles. The constructor builds one lane for all throws and takes
 * over the stepping of the physics, which the destructor hands back. Throw and LookAhead both set
 * up the round's obstacles anew, so a plan's moment counts from the same beginning in each. Throw
 * lets the ball really roll and hit, while LookAhead follows the computed paths of many plans with
 * rays in a single run.
 */
#include "tools/src/levels/LevelLane.h"

#include "common/tables/GlobalConfigData.h"
#include "engine/physics/Physics.h"
#include "engine/scene/World.h"
#include "game/core/service/Module.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/simulation/TuningAssets.h"

using namespace game;
using engine::Vec3;

namespace {
constexpr float kStep = engine::Physics::kStep;
constexpr float kLongestFall = 3; // seconds that the game gives the pins
}

LevelLane::LevelLane() {
    const GlobalConfigData& config = *Module<GameDataHub>::Instance()->GlobalConfig();
    const EquipItem ball{.id = config.guideBall, .level = 1};
    speed = GameUtil::GetBallSpeed(GetEquipAttributeInfo(ball).RealSpeed());
    auto& keeper = Module<MatchInfoKeeper>::Create();
    keeper.selfPlayer = PlayerInfoInMatch{.Pin = EquipItem{.id = config.initPinId.at(0)}};
    keeper.InitializeTutorial(kPinCount, 0, {ball}); // the lanes of all levels roll alike

    // From here on the physics moves only when Step asks for it.
    engine::Physics::SetAutomatic(false);
    LaneSetup setup = LaneSetup::Of(keeper.sceneConfig);
    setup.startOffset = 0;
    setup.hasObstacles = true;
    lane = RegularBowlingScene::Build(setup.NeedsSideWalls());
    bool ready = false;
    // The lane may become ready only some frames later, so frames run until it calls back. The
    // callback writes to a local variable, which the loop below keeps alive until then.
    lane->Initialize(setup, [&] { ready = true; });
    while (!ready) engine::World::RunFrame(kStep, false);
}

LevelLane::~LevelLane() {
    engine::World::Quit();
    engine::Physics::SetAutomatic(true);
    Module<MatchInfoKeeper>::Destroy();
}

// Cuts the time into frames of at most 0.3 seconds: 0.7 becomes 0.3, 0.3 and 0.1. Zero runs no
// frame.
void LevelLane::Wait(float seconds) {
    constexpr float kLongestFrame = 0.3f;
    for (; seconds > 0; seconds -= kLongestFrame)
        engine::World::RunFrame(std::min(seconds, kLongestFrame), false);
}

// The frame and the physics advance by the same time, which keeps moving obstacles and the ball in
// pace.
void LevelLane::Step() {
    engine::World::RunFrame(kStep, false);
    engine::Physics::Step();
}

ThrowParam LevelLane::ParamOf(const Plan& plan) const {
    return GameUtil::CaculateShootParam({plan.stick, 1}, speed, 0, BowlingPlayConfig());
}

// The start for the computed paths: the lane's start position raised by the ball's radius, then
// moved aside along the lane's right axis.
Vec3 LevelLane::StartOf(const Plan& plan) const {
    return lane->GetBallStartPosition() + Vec3::Up() * lane->bowlingBall().realRadius() +
           lane->Axes().right * plan.across;
}

// Goes by each pin's own index, not its place in the list: a mask of 9 sets up pins 0 and 3.
void LevelLane::SetUpPins(int standing) {
    PinList pins;
    for (auto& pin : lane->Pins().bowlingPins())
        if (GameUtil::IsBitMasked(standing, pin->pinIndex)) pins.push_back(pin);
    lane->ResetPins(pins);
}

int LevelLane::Throw(const Plan& plan, int standing) {
    lane->RoundObstacleSetup(round, 1);
    // The obstacles have just begun their round and move on during this wait, so the ball meets
    // them as they are at the plan's moment.
    Wait(plan.moment);
    SetUpPins(standing);
    BowlingBall& ball = lane->bowlingBall();
    lane->Balls().ResetBall();
    lane->SetBallPositionByHorizonPos(plan.across);
    engine::Physics::Restart();
    ball.Throw(ParamOf(plan));

    const PinList& pins = lane->Pins().bowlingPins();
    bool nearPins = false;
    float sinceNear = 0;
    // Two limits end a throw that doesn't settle: the longest time for a ball, and three seconds
    // after it came near the pins.
    for (float time = 0; time < Tuning().ballMovementMaxDuration && sinceNear < kLongestFall; time += kStep) {
        Step();
        // Counts only before the pins. Later the ball may drop into the gutter or slow down while
        // pins are still falling.
        if (!nearPins && (ball.enterGutter() || lane->IsBallTooSlow())) break; // it will hit none
        nearPins |= lane->IsBallEnterPinArea();
        if (nearPins) sinceNear += kStep;
        // The hit is asked for too, because pins that nothing has touched may be asleep as well.
        if (ball.isHitPin() && std::ranges::all_of(pins, [](auto& pin) { return pin->isSleep(); })) break;
    }
    int fallen = 0;
    for (auto& pin : pins)
        if (GameUtil::IsBitMasked(standing, pin->pinIndex) && pin->isFallen()) fallen |= 1 << pin->pinIndex;
    return fallen;
}

// Only computes, without rolling a ball, and takes no notice of obstacles. On a lane of 18 metres
// with a radius of 0.1 the way is 17.3 metres, which takes 1.73 seconds at 10 metres a second.
float LevelLane::ArrivalAcross(const Plan& plan) const {
    const ThrowParam thrown = ParamOf(plan);
    const LaneGeometry& geometry = lane->Geometry();
    // It stands half a metre before the rack's middle, and the ball meets it about two of its radii earlier.
    const float way = geometry.Length() - 2 * lane->bowlingBall().realRadius() - 0.5f;
    return geometry.Across(geometry.PathPoint(StartOf(plan), thrown, way / thrown.velocityZ));
}

bool LevelLane::IsPathFree(const Plan& plan, float from, float to) const {
    constexpr float kBeforePins = 1.2f; // metres before the rack's middle: what comes there are the pins
    const ThrowParam thrown = ParamOf(plan);
    const LaneGeometry& geometry = lane->Geometry();
    const float radius = lane->bowlingBall().realRadius();
    const Vec3 a = geometry.PathPoint(StartOf(plan), thrown, from),
               b = geometry.PathPoint(StartOf(plan), thrown, to);
    // Must come before the rays, which would otherwise take the pins for obstacles.
    if (geometry.Along(b) > geometry.Length() - kBeforePins) return true;
    if (!geometry.WithinLaneRange(b)) return false;
    // Rays from the ball's middle and both its sides, so that an obstacle which would only graze
    // it blocks the way too.
    for (float side : {-radius, 0.f, radius}) {
        const Vec3 beside = geometry.axes.right * side;
        if (engine::Physics::Raycast(a + beside, b + beside)) return false;
    }
    return true;
}

std::vector<bool> LevelLane::LookAhead(const std::vector<Plan>& plans) {
    constexpr int kStepsPerLook = 2;
    constexpr float kLook = kStepsPerLook * kStep;
    lane->Balls().HideAllBall();
    lane->RoundObstacleSetup(round, 1);
    std::vector<bool> free(plans.size(), true);
    const float roll = lane->Geometry().Length() / speed;
    float last = 0;
    // The run lasts until the plan that starts latest has rolled the whole lane: with a moment of
    // 5.2 and a roll of 2 seconds, 7.2.
    for (const Plan& plan : plans) last = std::max(last, plan.moment + roll);
    for (float now = 0; now < last; now += kLook) {
        for (int i = 0; i < kStepsPerLook; i++) Step();
        for (std::size_t i = 0; i < plans.size(); i++) {
            const float rolled = now - plans[i].moment;
            // Skips plans that are already blocked, not yet released or at the end of the lane.
            // Each look covers the time up to the next one, so the pieces of a path join without a
            // gap.
            if (free[i] && rolled >= 0 && rolled < roll)
                free[i] = IsPathFree(plans[i], rolled, rolled + kLook);
        }
    }
    return free;
}
