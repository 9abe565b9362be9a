// Each moment of a throw is heard when it is seen: the ball on the lane, the pins, then the result.
#include "engine/base/Clock.h"
#include "game/core/audio/Heard.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/simulation/RegularBowlingScene.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

constexpr double kNever = -1e9, kTogether = 0.2; // seconds

bool IsResult(AudioEnum sound) {
    return (sound > AudioEnum::score0 && sound <= AudioEnum::score9) || sound == AudioEnum::strike ||
           sound == AudioEnum::spare;
}

bool IsAtPins(const BowlingBall& ball, const RegularBowlingScene& lane) {
    constexpr float kNear = 0.6f; // metres
    return std::ranges::any_of(lane.Pins().bowlingPins(), [&](const auto& pin) {
        return (pin->Owner().Position() - ball.Owner().Position()).Length() < kNear;
    });
}

class ThrowSounds final : public Expectation {
    void EachFrame() override {
        if (!fault.empty()) Tell(std::exchange(fault, {}));
        RegularBowlingScene* lane = RegularBowlingScene::Instance();
        const double passed = Clock::GameTime() - std::exchange(lookedAt, Clock::GameTime());
        if (Clock::IsHeld() || passed == 0) return; // as in the first frame after a pause
        const NewMatchPlay* match = NewMatchPlay::Current();
        if (!lane || (match && match->matchEndType != NewMatchPlay::EMatchEndType::NormalEnd))
            isExpected = false; // somebody has left, and the ball stops
        time += passed;
        BowlingBall* now = lane ? lane->Balls().bowlingBall() : nullptr;
        const Vec3 place = now && now->IsActive() ? now->Owner().Position() : Vec3();
        if (now && now == ball.Get() && now->IsActive())
            Follow(lane->Geometry(), place, now->realRadius(), float(passed));
        else
            rollsSince = kNever;
        ball = now ? Handle(*now) : Handle<BowlingBall>();
        last = place;
    }

    void Follow(const LaneGeometry& lane, Vec3 place, float radius, float passed) {
        constexpr float kSlow = 1, kLow = 0.05f, kBegin = 3; // metres and seconds
        const float speed = (lane.Along(place) - lane.Along(last)) / passed;
        const bool rolls = speed > kSlow && lane.Along(last) > 0 && lane.Height(place) < radius + kLow &&
                           lane.WithinLaneRange(place);
        if (!rolls)
            rollsSince = kNever;
        else if (rollsSince == kNever)
            rollsSince = lane.Along(place) < kBegin ? time : -kNever; // it is shown again from there
        if (time - rollsSince > kTogether && rollsSince - groundAt > kTogether) {
            fault = "a ball rolls down the lane, and isn't heard";
            groundAt = rollsSince;
        }
        if (isExpected && time - groundAt > kTogether) {
            isExpected = false;
            const bool isInGutter = !lane.WithinLaneRange(place);
            if (!rolls && !isInGutter) fault = "a ball is heard on the lane before it rolls there";
        }
    }

    void OnHeard(AudioEnum sound) {
        const RegularBowlingScene* lane = RegularBowlingScene::Instance();
        if (!lane) return;
        if (sound == AudioEnum::ballHitGround) {
            groundAt = time;
            isExpected = true;
        }
        if (sound == AudioEnum::ballHitPin) {
            pinsAt = time;
            if (!ball || !IsAtPins(*ball, *lane)) fault = "pins are heard before the ball is there";
        }
        if (IsResult(sound) && pinsAt < groundAt) fault = "a result is called before the pins are heard";
    }

    Handle<BowlingBall> ball;
    Vec3 last;
    double time = 0; // of the game
    double lookedAt = 0, rollsSince = kNever, groundAt = kNever, pinsAt = kNever;
    bool isExpected = false; // to roll
    std::string fault; // told in the next frame: a sound may come in the middle of a step of the physics
    Connection sounds = heard.Add([this](AudioEnum sound) { OnHeard(sound); });
};

}

EXPECTATION(ThrowSounds)
