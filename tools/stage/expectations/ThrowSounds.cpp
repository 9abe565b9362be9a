// Each moment of a throw is heard when it is seen: the ball on the lane, the pins, then the result.
#include "engine/base/Clock.h"
#include "game/core/audio/Heard.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/simulation/RegularBowlingScene.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

constexpr double kTogether = 0.2; // seconds apart at most, something is heard when it is seen
constexpr double kNeverHeard = -1e9;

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

// First the ball is heard on the lane, where it rolls at once; then the pins, and then the result is called.
class ThrowSounds final : public Expectation {
    void EachFrame() override {
        TellWhatWaits();
        const double passed = Clock::GameTime() - lookedAt;
        lookedAt = Clock::GameTime();
        if (Clock::IsHeld() || passed == 0) return; // as in the first frame after a pause
        time += passed;
        FollowBall(float(passed));
    }

    // `passed`: seconds since the last look.
    void FollowBall(float passed) {
        RegularBowlingScene* lane = RegularBowlingScene::Instance();
        if (!lane || HasSomebodyLeft()) mustRollSoon = false; // the ball stops
        BowlingBall* now = lane ? lane->Balls().bowlingBall() : nullptr;
        const bool isThere = now && now->IsActive();
        const Vec3 place = isThere ? now->Owner().Position() : Vec3();
        if (isThere && now == ball.Get())
            CompareWithSounds(lane->Geometry(), place, now->realRadius(), passed);
        else
            rollsSince.reset();
        ball = now ? Handle(*now) : Handle<BowlingBall>();
        last = place;
    }

    static bool HasSomebodyLeft() {
        const NewMatchPlay* match = NewMatchPlay::Current();
        return match && match->end.matchEndType != EMatchEndType::NormalEnd;
    }

    void CompareWithSounds(const LaneGeometry& lane, Vec3 place, float radius, float passed) {
        constexpr float kSlow = 1;    // metres a second
        constexpr float kLow = 0.05f; // metres above the floor
        const float speed = (lane.Along(place) - lane.Along(last)) / passed;
        const bool rolls = speed > kSlow && lane.Along(last) > 0 && lane.Height(place) < radius + kLow &&
                           lane.WithinLaneRange(place);
        constexpr float kBegin = 3; // metres; what begins further on is a replay, without a sound
        if (!rolls)
            rollsSince.reset();
        else if (!rollsSince && lane.Along(place) < kBegin)
            rollsSince = time;
        if (rollsSince && time - *rollsSince > kTogether && *rollsSince - groundAt > kTogether) {
            TellInNextFrame("a ball rolls down the lane, and isn't heard");
            groundAt = *rollsSince; // as if it had been heard, so that this is told once
        }
        if (mustRollSoon && time - groundAt > kTogether) {
            mustRollSoon = false;
            const bool isInGutter = !lane.WithinLaneRange(place);
            if (!rolls && !isInGutter) TellInNextFrame("a ball is heard on the lane before it rolls there");
        }
    }

    void OnHeard(AudioEnum sound) {
        const RegularBowlingScene* lane = RegularBowlingScene::Instance();
        if (!lane) return;
        if (sound == AudioEnum::ballHitGround) {
            groundAt = time;
            mustRollSoon = true;
        }
        if (sound == AudioEnum::ballHitPin) {
            pinsAt = time;
            if (!ball || !IsAtPins(*ball, *lane)) TellInNextFrame("pins are heard before the ball is there");
        }
        if (IsResult(sound) && pinsAt < groundAt)
            TellInNextFrame("a result is called before the pins are heard");
    }

    Handle<BowlingBall> ball; // at the last look
    Vec3 last;                // where it was then
    double lookedAt = 0;      // on the game's clock
    double time = 0;          // on a clock that only counts what is played, as the next three
    std::optional<double> rollsSince;
    double groundAt = kNeverHeard, pinsAt = kNeverHeard; // when lane and pins were heard last
    bool mustRollSoon = false;                           // the ball has just been heard on the lane
    Connection sounds = heard.Add([this](AudioEnum sound) { OnHeard(sound); });
};

}

EXPECTATION(ThrowSounds)
