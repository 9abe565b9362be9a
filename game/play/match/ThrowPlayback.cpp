#include "engine/base/Clock.h"
#include "game/play/match/BattleTimer.h"
#include "game/play/throwing/BowlingMovementState.h"
#include "game/play/throwing/RecordedHit.h"
#include "game/simulation/BallTrail.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

using engine::Vec3;

// Shows a throw, as both players see it. The ball rolls by formula, and then falls into the gutter, or hits
// the first pin: from there on, all is as recorded. A strike or spare is shown a second time. Then the throw
// is counted and WaitEnd follows, below which this state goes on: pins still come to rest.
class ThrowPlayback : public MatchState<BowlingMovementState> {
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
        if (Play().IsLocalTurn() && result != Result::Counted && Play().IsDeclaredLate()) {
            result = Result::Counted;
            return Timeout();
        }
        time = RecordTime();
        TakeRecord();
        if (!hasRecord && (Lane().IsBallEnterPinArea() || Lane().IsBallEnterGutter())) return AskForRecord();
        CheckScoreAhead();
        if (phase != Phase::InGutter) MoveBall();
        if (!hasRecord || result == Result::Counted) return;
        if (hit > 0 && !isAgain && IsStrikeOrSpare()) return ShowAgainInTime();
        if (IsCountFinal()) CountOrWait();
    }

    void OnExit() override {
        Drop(request);
        MatchState::OnExit(); // with the trail
    }

    BowlingBall& Ball() const { return Lane().bowlingBall(); }
    bool IsStrikeOrSpare() const { return status == ERoundStatus::Strike || status == ERoundStatus::Spare; }

    // The moment of the record that is to be seen now.
    virtual float RecordTime() const {
        const float thrown = Play().Thrown().throwTime;
        return thrown + (Play().TurnTime() - thrown) * Pace() - rollbackTime;
    }

    void TakeRecord() {
        const auto& data = Play().Thrown().playbackData;
        if (hasRecord || !data) return;
        hasRecord = true;
        Drop(request);
        hit = data->ballHitPinTime();
        finishTime = data->finishTime;
        pinStatus = data->pinStatus;
        enterGutterTime = data->enterGutterTime;
        record.ballMoveData = data->ballMoveData;
        record.pinMovementData.assign(data->pinMovementData.begin(), data->pinMovementData.end());
        record.pinActiveStatus = ~data->pinActiveStatus; // in a match's record, a set bit has left the lane
        record.ballRadius = data->ballRadius;
    }

    virtual bool IsResultKnown() const {
        return Play().IsLocalTurn() ? Play().localThrowReceived() : hasRecord;
    }

    // Finds out before the pins fall whether it will be a strike, so that the camera stays as it is.
    // CountOrWait counts the throw again: it may have been too late.
    void CheckScoreAhead() {
        if (!IsResultKnown() || status) return;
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

    // The ball is in the gutter, and physics moves it.
    virtual void EnterGutter() {
        phase = Phase::InGutter;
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

    // ---- the ball hits

    void ShowHit() {
        if (phase != Phase::Hits) BeginHit();
        ShowRecordedHit(Lane(), record, time, engine::Clock::FrameDelta());
    }

    void BeginHit() {
        phase = Phase::Hits;
        StopRollingSound();
        constexpr int kSparkingPins = 5;                 // so many have to fall
        const auto& data = Play().Thrown().playbackData; // there, since it has told of the hit
        if (data->GetThrowScore() >= kSparkingPins) Spark(data->touchPos);
        if (isAgain && IsShownAsStrike()) Lane().StrikeImpluse();
    }

    virtual void Spark(Vec3 place) { Ball().SpawnHitPinEffect(place); }
    virtual bool IsShownAsStrike() const { return status == ERoundStatus::Strike; }
    virtual float SinceHit() const { return time - hit; }

    void ShowAgainInTime() {
        constexpr float kAgainAfter = 0.7f; // seconds from the first hit until the throw is shown again
        constexpr float kAgainBy = 1.3f;    // seconds that are then seen again
        const float beyond = SinceHit() - kAgainAfter; // much, if the server took its time
        if (beyond > 0) ShowAgain(kAgainBy + beyond);
    }

    virtual void ShowAgain(float back) {
        GameLog::Log("Start strike/spare playback", int(*status));
        isAgain = true;
        phase = Phase::Rolls;
        rollbackTime += back;
        time = RecordTime();
        Play().ResetCurrentThrowPins();
        Lane().Pins().SetPinKinematic(true);
        Ball().Owner().SetActive(true);
        MoveBall();
        BeginTrailAnew();
        Play().BeginReplay(IsShownAsStrike());
    }

    // ---- the end

    // All pins that count lie, though some may still roll.
    virtual bool IsCountFinal() const {
        constexpr float kEndAfter = 1; // seconds from the first hit, at least
        return time >= finishTime || (hit > 0 && time >= hit + kEndAfter && Play().DoAllLie(pinStatus));
    }

    // Called in each frame until the server has taken the player's throw.
    void CountOrWait() {
        StopRollingSound();
        Play().ShortenNextTurns(engine::Clock::FrameDelta());
        if (Play().IsLocalTurn() && !Play().localThrowReceived()) {
            if (result == Result::Open) Play().ShowThrowRequestLoading();
            result = Result::Awaited;
            return;
        }
        result = Result::Counted;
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

    ThrowParam path;
    Vec3 throwPos;
    enum class Phase { Rolls, Hits, InGutter }; // a record tells of a hit or of the gutter, never of both
    Phase phase = Phase::Rolls;
    bool lookedAtPins = false;
    bool isAgain = false;   // the throw is shown for the second time
    float rollbackTime = 0; // seconds that were shown again

    std::optional<ERoundStatus> status; // what the throw is, once that is known, before the pins fall
    enum class Result { Open, Awaited, Counted };
    Result result = Result::Open; // Awaited: the player is told that the server's answer is missing

    // ---- the record. Its times are seconds since the turn began, or -1 for what never happens.
    TutorialStrikeData record;
    bool hasRecord = false;
    float time = 0; // that is seen now
    float hit = -1, enterGutterTime = -1, finishTime = -1;
    int pinStatus = 0; // a mask of the pins that fall

    struct Wait {
        float at;                // on the turn's clock
        double since;            // on the real one
        bool isReported = false; // to MatchLink
    };
    std::optional<Wait> waits; // for the opponent's record
    BattleRequests::Request<RemoteRoundCheckResponseData> request;
};

// In the older match, pins fall faster, and gutter balls are shown twice.
namespace older {
class ThrowPlayback final : public game::ThrowPlayback {
    using Base = game::ThrowPlayback;

    void OnUpdate() override {
        if (!Play().IsUploadLate()) {
            Base::OnUpdate();
            if (phase == Phase::InGutter) WatchGutter();
        } else if (result != Result::Counted) {
            CountOrWait(); // the rest isn't shown
        }
    }

    float RecordTime() const override {
        constexpr float kFasterAfterHit = 1.25f;
        const float shown = Play().TurnTime() - rollbackTime;
        if (hit <= 0 || shown <= hit) return shown;
        const float gained = (finishTime - hit) * (1 - 1 / kFasterAfterHit); // when the record has ended
        return std::min(hit + (shown - hit) * kFasterAfterHit, shown + gained);
    }
    float SinceHit() const override { return Play().TurnTime() - rollbackTime - hit; }
    bool IsResultKnown() const override { return hasRecord; }
    bool IsCountFinal() const override {
        return phase != Phase::InGutter && time >= firstSeenTo.value_or(finishTime);
    }
    // Also a spare of pins far apart.
    bool IsShownAsStrike() const override {
        static constexpr int kSplits[] = {576, 608, 584, 616, 96, 520}; // masks of pins
        return Base::IsShownAsStrike() ||
               std::ranges::count(kSplits, Play().Thrown().playbackData->pinStatus);
    }
    void Spark(Vec3 place) override {
        Base::Spark(place);
        AudioManager::Instance().PlayEffect(AudioEnum::ballHitPin2);
    }
    void ShowAgain(float back) override {
        firstSeenTo = time;
        Base::ShowAgain(back);
    }

    void EnterGutter() override {
        gutterFor = std::min(time - enterGutterTime, 0.f);
        Base::EnterGutter();
    }
    void WatchGutter() {
        constexpr float kSeen = 1, kBack = 1.5f; // seconds: in the gutter, and that are then seen again
        gutterFor += engine::Clock::FrameDelta();
        if (gutterFor <= kSeen || result == Result::Counted) return;
        if (isAgain) return CountOrWait();
        GameLog::Log("showing the gutter ball again");
        isAgain = true;
        phase = Phase::Rolls;
        rollbackTime += kBack;
        time = RecordTime();
        Play().RunPhysics(false);
        Ball().MarkKinematic(true);
        Ball().Owner().SetActive(true); // it may have reached the pit
        Ball().ResetPosition(throwPos); // out of the gutter
        MoveBall();
        BeginTrailAnew();
        Lane().BallEnterGutterCinematic(); // from beside the gutter
    }

    std::optional<float> firstSeenTo; // the moment of the record at which it was shown again, and then ends
    float gutterFor = 0;              // seconds since the ball has touched the gutter
};
}

// Both kinds of match ask for this state by the same name.
static const bool registeredThrowPlayback =
    detail::RegisterState("GameLogic.State.BattleState.ThrowPlayback", []() -> std::shared_ptr<StateBase> {
        if (NewMatchPlay::Current()->IsOlderMatch()) return std::make_shared<older::ThrowPlayback>();
        return std::make_shared<ThrowPlayback>();
    });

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
