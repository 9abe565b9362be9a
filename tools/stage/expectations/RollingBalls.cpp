// A ball that goes down the lane rolls forwards: its top turns to where it goes.
#include "engine/base/Clock.h"
#include "game/simulation/RegularBowlingScene.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

class RollingBalls final : public Expectation {
    void EachFrame() override {
        RegularBowlingScene* lane = RegularBowlingScene::Instance();
        BowlingBall* now = lane ? lane->Balls().bowlingBall() : nullptr;
        const bool isSameBall = now && now == ball.Get() && now->IsActive();
        const double passed = Clock::GameTime() - lookedAt;
        lookedAt = Clock::GameTime();
        if (!isSameBall)
            JudgeThrow();
        else if (passed > 0)
            Follow(*lane, *now, float(passed));
        ball = now ? Handle(*now) : Handle<BowlingBall>();
        if (!now) return;
        place = now->Owner().Position();
        turn = now->Owner().Rotation();
    }

    void JudgeThrow() {
        constexpr int kMany = 10; // frames
        if (backwards > forwards + kMany) Tell("a ball rolls backwards on its way down the lane");
        forwards = backwards = 0;
    }

    // `passed`: seconds since the last look.
    void Follow(const RegularBowlingScene& lane, const BowlingBall& now, float passed) {
        constexpr float kSlow = 2;        // metres a second
        constexpr float kLong = 1 / 40.f; // seconds, in which a ball may turn more than half around
        const LaneGeometry& geometry = lane.Geometry();
        const Vec3 to = now.Owner().Position();
        if (passed > kLong) return;
        const float speed = (geometry.Along(to) - geometry.Along(place)) / passed;
        if (speed < kSlow || !geometry.WithinLaneRange(to) || now.enterGutter() || now.isHitPin()) return;
        const Vec3 top = now.Owner().Rotation() * turn.Inverse() * Vec3::Up(); // where it has gone since
        const float way = Dot(top, geometry.axes.forward);
        if (way > 0) forwards++;
        if (way < 0) backwards++;
    }

    Handle<BowlingBall> ball; // this and the next three: as they were at the last look
    Vec3 place;
    Quat turn;
    double lookedAt = 0;
    int forwards = 0, backwards = 0; // frames of this throw
};

EXPECTATION(RollingBalls)
