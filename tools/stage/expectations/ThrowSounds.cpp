// Each moment of a throw is heard when it is seen: the ball on the lane, the pins, then the result.
#include "engine/base/Clock.h"
#include "game/core/audio/Heard.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/simulation/RegularBowlingScene.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

// Seconds on a clock that only counts what is played.
constexpr double kNeverHeard = -1e9;
constexpr double kTogether = 0.2; // apart by so much at most, something is heard when it is seen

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
        const double passed = Clock::GameTime() - lookedAt;
        lookedAt = Clock::GameTime();
        if (Clock::IsHeld() || passed == 0) return; // as in the first frame after a pause
        time += passed;
        RegularBowlingScene* lane = RegularBowlingScene::Instance();
        if (!lane || HasSomebodyLeft()) mustRollSoon = false; // the ball stops
        BowlingBall* now = lane ? lane->Balls().bowlingBall() : nullptr;
        const bool isThere = now && now->IsActive();
        const Vec3 place = isThere ? now->Owner().Position() : Vec3();
        if (isThere && now == ball.Get())
            Follow(lane->Geometry(), place, now->realRadius(), float(passed));
        else
            rollsSince = kNeverHeard;
        ball = now ? Handle(*now) : Handle<BowlingBall>();
        last = place;
    }

    static bool HasSomebodyLeft() {
        const NewMatchPlay* match = NewMatchPlay::Current();
        return match && match->end.matchEndType != EMatchEndType::NormalEnd;
    }

    // `passed`: seconds since the last look.
    void Follow(const LaneGeometry& lane, Vec3 place, float radius, float passed) {
        constexpr float kSlow = 1;    // metres a second
        constexpr float kLow = 0.05f; // metres above the floor
        const float speed = (lane.Along(place) - lane.Along(last)) / passed;
        const bool rolls = speed > kSlow && lane.Along(last) > 0 && lane.Height(place) < radius + kLow &&
                           lane.WithinLaneRange(place);
        NoteRolling(rolls, lane.Along(place));
        if (time - rollsSince > kTogether && rollsSince - groundAt > kTogether) {
            fault = "a ball rolls down the lane, and isn't heard";
            groundAt = rollsSince; // so that it is told once
        }
        if (mustRollSoon && time - groundAt > kTogether) {
            mustRollSoon = false;
            const bool isInGutter = !lane.WithinLaneRange(place);
            if (!rolls && !isInGutter) fault = "a ball is heard on the lane before it rolls there";
        }
    }

    void NoteRolling(bool rolls, float along) {
        constexpr float kBegin = 3; // metres; further on, the throw is shown again, without a sound
        if (!rolls)
            rollsSince = kNeverHeard;
        else if (rollsSince == kNeverHeard)
            rollsSince = along < kBegin ? time : kIsShownAgain;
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
            if (!ball || !IsAtPins(*ball, *lane)) fault = "pins are heard before the ball is there";
        }
        if (IsResult(sound) && pinsAt < groundAt) fault = "a result is called before the pins are heard";
    }

    static constexpr double kIsShownAgain = -kNeverHeard; // in place of a time: one that never comes

    Handle<BowlingBall> ball; // at the last look
    Vec3 last;                // where it was then
    double lookedAt = 0;      // on the game's clock
    double time = 0;          // on our own one, as the next three
    double rollsSince = kNeverHeard;
    double groundAt = kNeverHeard, pinsAt = kNeverHeard; // when they were heard last
    bool mustRollSoon = false;                           // the ball was heard on the lane
    std::string fault; // told in the next frame: a sound may come in the middle of a step of the physics
    Connection sounds = heard.Add([this](AudioEnum sound) { OnHeard(sound); });
};

}

EXPECTATION(ThrowSounds)
