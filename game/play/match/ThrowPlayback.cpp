#include "engine/base/Clock.h"
#include "game/play/match/BattleTimer.h"
#include "game/play/throwing/BowlingMovementState.h"
#include "game/play/throwing/RecordedHit.h"
#include "game/simulation/BallTrail.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

using engine::Vec3;

// Shows a throw from when the ball leaves the hand, as both players see it: up to the first pin by formula,
// then as it was recorded. A strike or spare is shown a second time. Then the throw is counted and WaitEnd
// follows, below which this state goes on: pins still come to rest.
//
// The older match (`isOlder`) shows all that at another pace, and gutter balls twice.
class ThrowPlayback final : public MatchState<BowlingMovementState> {
protected:
    void OnEnter() override {
        MatchState::OnEnter();
        const RoundPlaybackData::Throw& thrown = Play().Thrown();
        path = thrown.throwParam;
        path.velocityX += path.velocityXOffset;
        Ball().MarkKinematic(true);
        Ball().StartTurning(path);
        throwPos = thrown.throwPos;
        throwPos.y = Lane().GetBallStartPosition().y + Ball().realRadius();
        Ball().ResetPosition(throwPos);
        Ball().Owner().SetActive(true);
        time = RecordTime();
        MoveBall(); // it has left the hand within this frame
        Lane().Pins().SetPinKinematic(true);
        Lane().Balls().BallTrailTrigger(true);
        if (auto& trail = Ball().ballTrail) trail->ShowRollFx(true);
        AudioManager::Instance().PlayEffect(AudioEnum::ballHitGround);
    }

    void OnUpdate() override {
        if (Play().IsLocalTurn() && !finished && Play().IsDeclaredLate()) {
            finished = true;
            return Timeout();
        }
        if (isOlder && Play().IsUploadLate()) { // the rest isn't shown
            if (!finished) Finish();
            return;
        }
        time = RecordTime();
        TakeRecord();
        if (!hasRecord && IsBallAtPins()) return AskForRecord();
        CheckScoreAhead();
        if (!gutterFor) MoveBall();
        if (!hasRecord) return;
        const bool comesAgain = hit > 0 && !isAgain && !finished && IsStrikeOrSpare();
        if (comesAgain) ShowAgainInTime();
        if (isOlder && gutterFor) return WatchGutter();
        if (!finished && !comesAgain && IsCountFinal()) Finish();
    }

    void OnExit() override {
        Drop(request);
        MatchState::OnExit(); // with the trail
    }

private:
    static constexpr int kSparkingPins = 5;    // so many have to fall
    static constexpr float kAgainAfter = 0.7f; // seconds from the first hit until the throw is shown again
    static constexpr float kAgainBy = 1.3f;    // seconds that are then seen again
    static constexpr float kEndAfter = 1;      // seconds from the first hit, at least
    static constexpr float kFasterAfterHit = 1.25f; // in the older match

    BowlingBall& Ball() const { return Lane().bowlingBall(); }
    // All pins that count lie. What is left of the record shows how they come to rest.
    bool IsCountFinal() const {
        if (time >= finishTime) return true;
        return hit > 0 && !isOlder && time >= hit + kEndAfter && Play().DoAllLie(pinStatus);
    }
    bool IsBallAtPins() const { return Lane().IsBallEnterPinArea() || Lane().IsBallEnterGutter(); }
    bool IsStrikeOrSpare() const { return status == ERoundStatus::Strike || status == ERoundStatus::Spare; }

    // The moment of the record that is to be seen now.
    float RecordTime() const {
        const float thrown = Play().Thrown().throwTime, now = Play().TurnTime();
        if (!isOlder) return thrown + (now - thrown) * Pace() - rollbackTime;
        const float shown = now - rollbackTime;
        if (hit <= 0 || shown <= hit) return shown;
        const float gained = (recordEnd - hit) * (1 - 1 / kFasterAfterHit); // when the record has ended
        return std::min(hit + (shown - hit) * kFasterAfterHit, shown + gained);
    }

    void TakeRecord() {
        const auto& data = Play().Thrown().playbackData;
        if (hasRecord || !data) return;
        hasRecord = true;
        Drop(request);
        hit = data->ballHitPinTime();
        finishTime = recordEnd = data->finishTime;
        pinStatus = data->pinStatus;
        enterGutterTime = data->enterGutterTime;
        record.ballMoveData = data->ballMoveData;
        record.pinMovementData.assign(data->pinMovementData.begin(), data->pinMovementData.end());
        record.pinActiveStatus = ~data->pinActiveStatus; // in a match's record, a set bit has left the lane
        record.ballRadius = data->ballRadius;
    }

    // Finds out before the pins fall whether it will be a strike, so that the camera stays as it is. Finish
    // counts the throw again: it may have been too late.
    void CheckScoreAhead() {
        const bool waitsForServer = Play().IsLocalTurn() && !isOlder;
        const bool isKnown = waitsForServer ? Play().localThrowReceived() : hasRecord;
        if (!isKnown || status) return;
        Play().CheckThrowResult();
        status = Play().GetCurrentThrowStatus();
    }

    // ---- the ball rolls

    void MoveBall() {
        if (hit > 0 && time >= hit) return ShowHit();
        const float rolled = time - Play().Thrown().throwTime;
        const Vec3 place = Lane().Geometry().PathPoint(throwPos, path, rolled);
        if (FallsIntoGutter(place)) return EnterGutter();
        Ball().Owner().SetPosition(DropBehindDeck(place));
        Ball().Turn(engine::Clock::FrameDelta());
        LookAtPins();
    }

    // A ball that has missed all pins drops behind them, and out of sight.
    Vec3 DropBehindDeck(Vec3 place) const {
        constexpr float kDeck = 0.38f, kPitDepth = 0.5f; // metres; the first from the rack's centre
        const float beyond = Lane().Geometry().Along(place) - Lane().Geometry().Length() - kDeck;
        if (beyond <= 0) return place;
        const float fallen = beyond / path.velocityZ; // seconds
        place += engine::PhysicsWorld::Gravity() * (0.5f * fallen * fallen);
        if (throwPos.y - place.y > kPitDepth) Ball().Owner().SetActive(false);
        return place;
    }

    // The record tells when the ball touches the gutter. It has left the lane's edge a moment before.
    bool FallsIntoGutter(Vec3 place) const {
        constexpr float kLongestFall = 0.3f;
        const float since = time - enterGutterTime;
        return enterGutterTime > 0 &&
               (since >= 0 || (since > -kLongestFall && !Lane().Geometry().WithinLaneRange(place)));
    }

    void LookAtPins() {
        if (lookedAtPins || IsStrikeOrSpare() || !Lane().IsBallEnterPinArea()) return;
        lookedAtPins = true;
        Play().BallEnterPinArea();
    }

    // ---- the ball hits

    void ShowHit() {
        if (!hasHit) BeginHit();
        ShowRecordedHit(Lane(), record, time, engine::Clock::FrameDelta());
    }

    void BeginHit() {
        hasHit = true;
        StopRollingSound();
        const auto& data = Play().Thrown().playbackData; // there, since it has told of the hit
        if (data->GetThrowScore() >= kSparkingPins) {
            Ball().SpawnHitPinEffect(data->touchPos);
            if (isOlder) AudioManager::Instance().PlayEffect(AudioEnum::ballHitPin2);
        }
        if (isAgain && IsShownAsStrike()) Lane().StrikeImpluse();
    }

    void ShowAgainInTime() {
        const float seen = isOlder ? Play().TurnTime() - rollbackTime : time;
        const float beyond = seen - hit - kAgainAfter; // much, if the server took its time
        if (beyond > 0) ShowAgain(kAgainBy + beyond);
    }

    void ShowAgain(float back) {
        GameLog::Log("Start strike/spare playback", int(*status));
        isAgain = true;
        hasHit = false;
        if (isOlder) finishTime = time;
        rollbackTime += back;
        time = RecordTime();
        Play().ResetCurrentThrowPins();
        Lane().Pins().SetPinKinematic(true);
        Ball().Owner().SetActive(true);
        MoveBall();
        BeginTrailAnew();
        Play().BeginReplay(IsShownAsStrike());
    }

    // In the older match, also a spare of pins far apart. Only asked when the record is shown again.
    bool IsShownAsStrike() const {
        static constexpr int kSplits[] = {576, 608, 584, 616, 96, 520}; // masks of pins
        return status == ERoundStatus::Strike ||
               (isOlder && std::ranges::count(kSplits, Play().Thrown().playbackData->pinStatus));
    }

    // ---- the ball is in the gutter, and physics moves it

    void EnterGutter() {
        gutterFor = std::min(time - enterGutterTime, 0.f);
        const LaneGeometry& lane = Lane().Geometry();
        const float rolled = std::min(time - Play().Thrown().throwTime, lane.Length() / path.velocityZ);
        Ball().Owner().SetPosition(lane.PathPoint(throwPos, path, rolled));
        if (Lane().IsBallEnterGutter()) // after a long frame, the formula has led it too far
            Lane().Balls().MoveBallToNearestGutter();
        Ball().SetGutterMoveLimit(Lane().GetRemoveGutterCollider());
        Ball().MarkKinematic(false);
        const float aside = path.velocityX + path.acceleration * rolled;
        Ball().Body().SetVelocity((lane.axes.forward * path.velocityZ + lane.axes.right * aside) * Pace());
        Play().BallEnterGutter();
        AudioManager::Instance().PlayEffect(AudioEnum::gutter);
    }

    // The older match shows it twice, the second time from beside the gutter.
    void WatchGutter() {
        constexpr float kSeen = 1, kBack = 1.5f; // seconds: in the gutter, and that are then seen again
        *gutterFor += engine::Clock::FrameDelta();
        if (*gutterFor <= kSeen || finished) return;
        if (isAgain) return Finish();
        GameLog::Log("showing the gutter ball again");
        isAgain = true;
        gutterFor.reset();
        rollbackTime += kBack;
        time = RecordTime();
        Play().RunPhysics(false);
        Ball().MarkKinematic(true);
        Ball().Owner().SetActive(true); // it may have reached the pit
        Ball().ResetPosition(throwPos); // out of the gutter
        MoveBall();
        BeginTrailAnew();
        Lane().BallEnterGutterCinematic();
    }

    // ---- the end

    // Called again in each frame until the server has taken the player's throw.
    void Finish() {
        StopRollingSound();
        Play().ShortenNextTurns(engine::Clock::FrameDelta());
        if (Play().IsLocalTurn() && !Play().localThrowReceived()) {
            if (!isWaiting) Play().ShowThrowRequestLoading();
            isWaiting = true;
            return;
        }
        finished = true;
        if (Play().IsLocalTurn() && !Play().IsUploadLate()) Match().ConsumeCurrentChooseBall();
        Play().CheckThrowResult();
        Play().DisplayThrowResult();
        pushNewState = GetString(EBattleState::WaitEnd);
    }

    // ---- the opponent's record is missing

    // The ball waits before the pins: the turn's clock stands still until the record is there.
    void AskForRecord() {
        constexpr double kPatience = 60; // seconds
        if (!waits) waits = {Play().TurnTime(), engine::Clock::RealTime()};
        Play().Timer().ResetRoundEnterTime(waits->at);
        if (!waits->isReported && engine::Clock::RealTime() > waits->since + kPatience) {
            waits->isReported = true;
            Play().link.MatchPlayError(nullptr);
        }
        if (!request)
            Play().AskAfterThrow(request, Guarded(this, &ThrowPlayback::OnRemoteUploadThrowResultResponse));
    }

    void OnRemoteUploadThrowResultResponse(EErrorCode code,
                                           const std::optional<RemoteRoundCheckResponseData>& data) {
        if (Play().Thrown().playbackData) return Drop(request);
        if (code != EErrorCode::None) return Play().end.HandleStatus(code);
        if (!data || !data->isTimeout) return;
        Drop(request);
        Timeout();
    }

    const bool isOlder = NewMatchPlay::Current()->IsOlderMatch();
    ThrowParam path;
    Vec3 throwPos;

    // ---- the record. Its times are seconds since the turn began, or -1 for what never happens.
    TutorialStrikeData record;
    bool hasRecord = false;
    float hit = -1, enterGutterTime = -1, recordEnd = -1;
    float finishTime = -1; // as `recordEnd`; in the older match, earlier after a strike or spare
    int pinStatus = 0;     // a mask of the pins that fall

    // ---- what is shown
    float time = 0;         // of the record
    float rollbackTime = 0; // seconds that were shown again
    bool isAgain = false;   // the throw is shown for the second time
    bool hasHit = false, lookedAtPins = false;
    std::optional<float> gutterFor; // seconds since the ball has touched the gutter, while it is there

    // ---- the result
    std::optional<ERoundStatus> status; // once it is known, before the pins fall
    bool finished = false;              // the throw is counted
    bool isWaiting = false;             // the player is told that the server's answer is missing

    struct Wait {
        float at;                // on the turn's clock
        double since;            // on the real one
        bool isReported = false; // to MatchLink
    };
    std::optional<Wait> waits; // for the opponent's record
    BattleRequests::Request<RemoteRoundCheckResponseData> request;
};
REGISTER_STATE("GameLogic.State.BattleState", ThrowPlayback)

// The throw has been counted. Its result is seen for a while before the next throw.
class WaitEnd final : public MatchState<ThrowState> {
protected:
    void OnEnter() override { begin = Play().TurnTime(); }
    void OnUpdate() override {
        constexpr float kSeconds = 2;
        if (Play().TurnTime() - begin >= kSeconds) Play().EndCurrentThrow();
    }

private:
    float begin = 0; // on the turn's clock
};
REGISTER_STATE("GameLogic.State.BattleState", WaitEnd)

}
