#include "engine/base/Clock.h"
#include "game/core/service/Module.h"
#include "game/play/battle/BattleWindow.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/match/BattleTimer.h"
#include "game/play/throwing/BowlingMovementState.h"
#include "game/play/throwing/RecordedHit.h"
#include "game/simulation/BallTrail.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/UIManager.h"

namespace game {

using engine::Vec3;

// Shows a throw as both players see it: up to the first pin by formula, then as it was recorded. It goes on
// below WaitEnd.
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
        if (!inGutter) MoveBall();
        if (!hasRecord) return;
        const float seen = isOlder ? Play().TurnTime() - rollbackTime : time;
        const float beyond = seen - hit - kAgainAfter; // much, when the server took its time
        const bool comesAgain = hit > 0 && !isAgain && !finished && IsStrikeOrSpare();
        if (comesAgain && beyond > 0) ShowAgain(kAgainBy + beyond);
        if (isOlder && inGutter) return WatchGutter();
        if (!finished && !comesAgain && IsCountFinal()) Finish();
    }

    void OnExit() override {
        DropRequest();
        MatchState::OnExit(); // with the trail
    }

private:
    static constexpr int kSparkingPins = 5;
    static constexpr float kAgainAfter = 0.7f, kAgainBy = 1.3f, kEndAfter = 1; // of the first hit, in seconds
    static constexpr float kFasterAfterHit = 1.25f; // in the older match, which is in no hurry before

    BowlingBall& Ball() const { return Lane().bowlingBall(); }
    // As soon as all that counts lies; the rest of the record shows pins that come to rest.
    bool IsCountFinal() const {
        if (time >= finishTime) return true;
        return hit > 0 && !isOlder && time >= hit + kEndAfter && Play().DoAllLie(pinStatus);
    }
    bool IsBallAtPins() const { return Lane().IsBallEnterPinArea() || Lane().IsBallEnterGutter(); }
    bool IsStrikeOrSpare() const { return status == ERoundStatus::Strike || status == ERoundStatus::Spare; }

    float RecordTime() const {
        const float thrown = Play().Thrown().throwTime, now = Play().TurnTime();
        if (!isOlder) return thrown + (now - thrown) * Pace() - rollbackTime;
        const float shown = now - rollbackTime;
        if (hit <= 0 || shown <= hit) return shown;
        const float gained = (recordEnd - hit) * (1 - 1 / kFasterAfterHit); // once it is over
        return std::min(hit + (shown - hit) * kFasterAfterHit, shown + gained);
    }

    void TakeRecord() {
        const auto& data = Play().Thrown().playbackData;
        if (hasRecord || !data) return;
        hasRecord = true;
        DropRequest();
        hit = data->ballHitPinTime();
        finishTime = recordEnd = data->finishTime;
        pinStatus = data->pinStatus;
        enterGutterTime = data->enterGutterTime;
        record.ballMoveData = data->ballMoveData;
        record.pinMovementData.assign(data->pinMovementData.begin(), data->pinMovementData.end());
        record.pinActiveStatus = ~data->pinActiveStatus;
        record.ballRadius = data->ballRadius;
    }

    // Before the pins fall, so that the camera knows.
    void CheckScoreAhead() {
        const bool waitsForServer = Play().IsLocalTurn() && !isOlder;
        const bool isKnown = waitsForServer ? Play().localThrowReceived() : hasRecord;
        if (!isKnown || std::exchange(scoredAhead, true)) return;
        Play().CheckThrowResult();
        status = Play().GetCurrentThrowStatus();
    }

    void MoveBall() {
        if (hit > 0 && time >= hit) return ShowHit();
        const float rolled = time - Play().Thrown().throwTime;
        Vec3 place = Lane().Geometry().PathPoint(throwPos, path, rolled);
        if (FallsIntoGutter(place)) return EnterGutter();
        // Behind the deck it drops out of sight.
        constexpr float kDeck = 0.38f, kPitDepth = 0.5f;
        const float beyond = Lane().Geometry().Along(place) - Lane().Geometry().Length() - kDeck;
        if (beyond > 0) {
            const float fallen = beyond / path.velocityZ;
            place += engine::PhysicsWorld::Gravity() * (0.5f * fallen * fallen);
            if (throwPos.y - place.y > kPitDepth) Ball().Owner().SetActive(false);
        }
        Ball().Owner().SetPosition(place);
        Ball().Turn(engine::Clock::FrameDelta());
        LookAtPins();
    }

    // From the lane's edge on, which is a moment before it touches the gutter.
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

    void ShowHit() {
        if (!std::exchange(hasHit, true)) {
            StopRollingSound();
            if (const auto& data = Play().Thrown().playbackData; data->GetThrowScore() >= kSparkingPins) {
                Ball().SpawnHitPinEffect(data->touchPos);
                if (isOlder) AudioManager::Instance().PlayEffect(AudioEnum::ballHitPin2);
            }
            if (isAgain && IsShownAsStrike()) Lane().StrikeImpluse();
        }
        ShowRecordedHit(Lane(), record, time, engine::Clock::FrameDelta());
    }

    void ShowAgain(float back) {
        GameLog::Log("Start strike/spare playback", int(status));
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

    // In the older match also a spare of pins that stood apart.
    bool IsShownAsStrike() const {
        static constexpr int kSplits[] = {576, 608, 584, 616, 96, 520};
        return status == ERoundStatus::Strike ||
               (isOlder && std::ranges::count(kSplits, Play().Thrown().playbackData->pinStatus));
    }

    void EnterGutter() {
        inGutter = true;
        gutterFor = std::min(time - enterGutterTime, 0.f);
        const LaneGeometry& lane = Lane().Geometry();
        const float rolled = std::min(time - Play().Thrown().throwTime, lane.Length() / path.velocityZ);
        Ball().Owner().SetPosition(lane.PathPoint(throwPos, path, rolled));
        if (Lane().IsBallEnterGutter()) // after a long frame, its curve leads far beyond it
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
        constexpr float kSeen = 1, kBack = 1.5f; // seconds
        gutterFor += engine::Clock::FrameDelta();
        if (gutterFor <= kSeen || finished) return;
        if (isAgain) return Finish();
        GameLog::Log("showing the gutter ball again");
        isAgain = true;
        inGutter = false;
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

    void Finish() {
        StopRollingSound();
        Play().GiveBack(engine::Clock::FrameDelta());
        if (Play().IsLocalTurn() && !Play().localThrowReceived()) {
            if (!std::exchange(isWaiting, true)) Play().ShowThrowRequestLoading();
            return;
        }
        finished = true;
        if (Play().IsLocalTurn() && !Play().IsUploadLate())
            Module<MatchInfoKeeper>::Instance()->ConsumeCurrentChooseBall();
        Play().CheckThrowResult();
        Play().DisplayThrowResult();
        pushNewState = GetString(EBattleState::WaitEnd);
    }

    // ---- the opponent's record is missing

    // The ball waits before the pins, and goes on from there.
    void AskForRecord() {
        constexpr double kPatience = 60;
        if (!waits) waits = {Play().TurnTime(), engine::Clock::RealTime()};
        Play().Timer().ResetRoundEnterTime(waits->at);
        if (engine::Clock::RealTime() > waits->since + kPatience && !std::exchange(hasComplained, true))
            Play().MatchPlayError(nullptr);
        if (request) return;
        request = BattleRequests::RemoteRoundCheck(Play().Turn());
        request->OnResponse(Guarded(this, &ThrowPlayback::OnRemoteUploadThrowResultResponse));
        Play().link.SendUntilManualAbort(request, 1);
        UIManager::Instance().TellOfWaiting(request.get(), "battle_wait_opponent");
    }

    void OnRemoteUploadThrowResultResponse(EErrorCode code,
                                           const std::optional<RemoteRoundCheckResponseData>& data) {
        if (Play().Thrown().playbackData) return DropRequest();
        if (code != EErrorCode::None) return Play().HandleStatus(code);
        if (!data || !data->isTimeout) return;
        DropRequest();
        Timeout();
    }

    void DropRequest() {
        if (request) request->Abort();
        request.reset();
    }

    const bool isOlder = NewMatchPlay::Current()->IsOlder();
    ThrowParam path;
    Vec3 throwPos;
    float time = 0, rollbackTime = 0; // on the turn's clock, but faster
    TutorialStrikeData record;
    float hit = -1, finishTime = -1, recordEnd = -1, enterGutterTime = -1;
    float gutterFor = 0; // seconds, since it touched the gutter
    int pinStatus = 0;   // what falls
    bool hasRecord = false, scoredAhead = false;
    ERoundStatus status{};
    bool hasHit = false, isAgain = false, inGutter = false, lookedAtPins = false;
    bool finished = false, isWaiting = false, hasComplained = false;
    struct Wait {
        float at;     // on the turn's clock
        double since; // on the real one
    };
    std::optional<Wait> waits;
    BattleRequests::Request<RemoteRoundCheckResponseData> request;
};
REGISTER_STATE("GameLogic.State.BattleState", ThrowPlayback)

}
