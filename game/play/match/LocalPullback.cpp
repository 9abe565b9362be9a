#include "common/lane/ThrowRecorder.h"
#include "game/play/match/MatchState.h"
#include "game/play/throwing/BallPullBackState.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

#include <chrono>

namespace game {

// The player's ball is swung. Meanwhile the throw is simulated to its end, on a lane without graphics, so
// that the opponent's game gets the record in time. Both games then show that record (ThrowPlayback).
class LocalPullback final : public MatchState<BallPullBackState> {
protected:
    void OnEnter() override {
        MatchState::OnEnter();
        RoundPlaybackData::Throw& thrown = Play().Thrown();
        thrown.throwTime =
            thrown.releaseTime + GameUtil::GetThrowDuration(thrown.throwParam.velocityZ, Tuning());
        recorder.emplace(DescribeThrow(thrown));
        Play().HideCountdown(EPlayer::LocalPlayer);
    }

    void OnUpdate() override {
        if (Play().IsDeclaredLate()) return Timeout(); // the server has ended the turn before
        if (Play().IsOlderMatch() && Play().IsUploadLate()) return GoTo(EBattleState::ThrowPlayback);
        const bool hasLeftHand = UpdateBall(Play().TurnTime() - Play().Thrown().releaseTime, Pace()) >= 0;
        if (!Play().Thrown().playbackData) Simulate(hasLeftHand);
        if (hasLeftHand) GoTo(EBattleState::ThrowPlayback);
    }

private:
    ThrowToRecord DescribeThrow(const RoundPlaybackData::Throw& thrown) const {
        const BowlingBall& ball = Lane().bowlingBall();
        ThrowToRecord record{.thrown = thrown.throwParam,
                             .ballPosition = thrown.throwPos,
                             .releaseTime = thrown.releaseTime,
                             .throwTime = thrown.throwTime,
                             .ballMass = ball.Body().Mass(),
                             .ballRadius = ball.realRadius(),
                             .pinBounce = Lane().Setup().pinBounce.value_or(kPinBounce),
                             .rackCentre = Lane().Geometry().endPoint};
        for (auto& pin : Play().StandingPins()) {
            record.pinMass = pin->Body().Mass(); // the same for all
            record.pins.push_back({pin->pinIndex, pin->Owner().Position(), pin->Owner().Rotation()});
        }
        return record;
    }

    // So many steps in each frame make the usual throw ready when the swing ends.
    int LeastSteps() const {
        constexpr float kUsualThrow = 300; // steps
        const RoundPlaybackData::Throw& thrown = Play().Thrown();
        return int(std::ceil(kUsualThrow / ((thrown.throwTime - thrown.releaseTime) * Tuning().simulateFPS)));
    }

    // Goes on for a few milliseconds, or `toItsEnd`, however long that takes.
    void Simulate(bool toItsEnd) {
        using namespace std::chrono;
        constexpr auto kMostOfFrame = milliseconds(3);
        const auto end = steady_clock::now() + kMostOfFrame;
        for (int steps = 1; recorder->Step(); steps++)
            if (!toItsEnd && steps >= LeastSteps() && steady_clock::now() >= end) return;
        Play().Thrown().playbackData = recorder->Record();
        Play().UploadPlaybackData();
    }

    std::optional<ThrowRecorder> recorder; // since OnEnter
};
REGISTER_STATE("GameLogic.State.BattleState", LocalPullback)

}
