#include "engine/base/Clock.h"
#include "engine/tween/Tween.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/EquipValues.h"
#include "game/play/match/BattleTimer.h"
#include "game/play/throwing/BallPullBackState.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

using engine::Vec2;

// The opponent's turn until the ball leaves the hand: shows how they choose a ball, aim and swing, by what
// their game tells (OpponentThrows). All is shown half a second later, so that it has arrived.
class RemotePrepareThrow final : public MatchState<BallPullBackState> {
protected:
    void OnEnter() override { // `throwPos` comes with the throw
        Lane().Balls().BallTrailTrigger(false);
        Lane().RemotePlayerPrepareThrowBallCam();
        chosen = SignalMgr::Subscribe<EGameEvent::ChooseBallComplete>(
            this, &RemotePrepareThrow::OnChooseBallComplete);
        Play().WatchTurn(Guarded(this, &RemotePrepareThrow::OnRemoteRoundEnterResponse));
    }

    void OnUpdate() override {
        if (stage != Stage::Pullback) Play().UpdateCountdown();
        AskAfterThrow();
        if (!hasBegun) return;
        if (stage == Stage::Pullback) return Pullback();
        const float endsAt = Thrown().timeout ? Tuning().throwMaxTime : Thrown().releaseTime;
        const bool isAimingOver = Thrown().throwReceived && Play().TurnTime() >= endsAt;
        if (!isAimingOver) {
            if (stage == Stage::Rack) LayOutRack();
            Follow();
        } else if (Thrown().timeout) {
            Timeout();
        } else {
            Release();
        }
    }

    void OnExit() override {
        chosen.Reset();
        Drop(checkRequest);
        HideDrag();
        Play().HideCountdown(EPlayer::RemotePlayer);
    }

private:
    // In this order, but another ball leads back to Choose. Release makes up for what was lost on the way.
    enum class Stage {
        Rack, // the balls to choose from aren't there yet
        Choose,
        Entering, // it rolls to the start spot
        Aim,
        Pullback // the swing
    };

    static constexpr std::size_t kOffered = 3;

    RoundPlaybackData::Throw& Thrown() const { return Play().Thrown(); }

    // ---- what the server says

    void OnRemoteRoundEnterResponse(EErrorCode code,
                                    const std::optional<RemoteRoundEnterResponseData>& data) {
        constexpr float kBehind = 0.5f; // seconds
        hasBegun = true;
        Thrown().chooseBallIndexList = data ? data->ballIndexList : std::vector<int>();
        if (code != EErrorCode::None || !data) return Play().end.HandleStatus(code);
        Play().Timer().ResetRoundEnterTime(
            std::clamp(data->roundElapsedTime, 0.f, NewMatchPlay::kLongestTurn) - kBehind);
        if (data->isTimeout) NoteTimeout();
    }

    void NoteTimeout() {
        Thrown().timeout = true;
        Thrown().throwReceived = true;
    }

    // Places in the opponent's list of the balls on offer. Never empty; the lane leaves out what isn't there.
    std::vector<int> Rack() const {
        std::vector<int> rack;
        for (int place : Thrown().chooseBallIndexList)
            if (BallAt(place) && rack.size() < kOffered) rack.push_back(place);
        return rack.empty() ? std::vector{0, 1, 2} : rack;
    }

    // Asks the server if the throw is late, or can't come since the opponent is away.
    void AskAfterThrow() {
        const bool isLate = hasBegun && Play().TurnTime() >= Tuning().throwMaxTime;
        if (Thrown().throwReceived || !(isLate || Play().link.isOpponentAway)) return Drop(checkRequest);
        if (!checkRequest)
            Play().AskAfterThrow(checkRequest,
                                 Guarded(this, &RemotePrepareThrow::OnRemoteRoundCheckResponse));
    }

    void OnRemoteRoundCheckResponse(EErrorCode code,
                                    const std::optional<RemoteRoundCheckResponseData>& data) {
        if (code != EErrorCode::None) {
            checkRequest->Abort(); // one answer of this kind is enough; it is there as long as it answers
            return Play().end.HandleStatus(code);
        }
        if (data && data->isTimeout && !Thrown().throwReceived) NoteTimeout();
    }

    // ---- the ball before the throw

    const EquipItem* BallAt(int place) const {
        const auto& balls = Match().opponent->BallList; // a match always has an opponent
        return place >= 0 && place < int(balls.size()) ? &balls[place] : nullptr;
    }

    void LayOutRack() {
        Lane().Balls().OnChooseBallEnter(EPlayer::RemotePlayer, Match(), Rack(), returned);
        returned.reset();
        stage = Stage::Choose;
    }

    // Nobody may have told in time that this ball was among them.
    void OfferIfMissing(int ballIndex) {
        std::vector<int> rack = Rack();
        if (std::ranges::count(rack, ballIndex)) return;
        if (!BallAt(ballIndex)) return GameLog::LogError("Choose ball index error", ballIndex);
        rack.front() = ballIndex;
        Thrown().chooseBallIndexList = rack;
        LayOutRack();
    }

    void ChooseBall(int ballIndex) {
        OfferIfMissing(ballIndex);
        const std::vector<int> rack = Rack();
        const auto found = std::ranges::find(rack, ballIndex);
        const int place = found == rack.end() ? 0 : int(found - rack.begin());
        if (const EquipItem* ball = BallAt(rack[place]))
            UseAttributesOf(*ball);
        else
            GameLog::LogError("Get opponent equip ball error", ballIndex);
        stage = Stage::Entering;
        Lane().Balls().ChooseBallConfirm(place, EPlayer::RemotePlayer, Match());
    }

    void UseAttributesOf(const EquipItem& ball) {
        const auto& club = Match().opponent->Info.clubInfo; // clubs better their members' balls
        const EquipAttributeInfo info = GetEquipAttributeInfo(ball, club);
        velocityZMax = GameUtil::GetBallSpeed(info.RealSpeed());
        ballTrailLength = GameUtil::GetBallTrail(info.RealTrail());
    }

    void OnChooseBallComplete() {
        if (stage != Stage::Entering) return;
        stage = Stage::Aim;
        across = Lane().GetBallHorizonNormalizePos();
    }

    struct Moves { // what the opponent did last, and what they do next; null if there is none
        const BallMoveData *last, *next;
    };
    Moves CurrentMoves() const {
        const auto& moves = Thrown().ballMoveDataList;
        const auto next = std::ranges::upper_bound(moves, Play().TurnTime(), {}, &BallMoveData::time);
        return {next == moves.begin() ? nullptr : &*std::prev(next), next == moves.end() ? nullptr : &*next};
    }

    void Follow() {
        const auto [move, next] = CurrentMoves();
        if (!move) return;
        if (stage == Stage::Choose && move->type != EBallMoveType::Switch) return ChooseBall(move->ballIndex);
        if (stage != Stage::Aim) return;
        if (move->type == EBallMoveType::Switch) return PutBack();
        // Between two moves of the same kind, the way is filled in. The next one is always later.
        const float part =
            next ? engine::Clamp01((Play().TurnTime() - move->time) / (next->time - move->time)) : 0;
        const bool goesOn = next && next->type == move->type;
        if (move->type == EBallMoveType::Drag) {
            const Vec2 from{move->posX, move->posY};
            const Vec2 to = goesOn ? Vec2{next->posX, next->posY} : from;
            return Drag(engine::Lerp(from, to, part));
        }
        HideDrag();
        if (move->type == EBallMoveType::Move) Slide(*move, goesOn ? next : nullptr, part);
    }

    void PutBack() {
        HideDrag();
        const BowlingBall& ball = Lane().bowlingBall();
        returned = {ball.configId, ball.Owner().Position()};
        LayOutRack();
    }

    void Slide(const BallMoveData& move, const BallMoveData* next, float part) {
        constexpr float kSpeed = 2; // metres a second, to a place whose way isn't known
        const float reach = kSpeed * engine::Clock::FrameDelta();
        across = next ? engine::Lerp(move.posX, next->posX, part)
                      : across + std::clamp(move.posX - across, -reach, reach);
        Lane().SetBallPositionByHorizonPos(across);
    }

    void Drag(Vec2 ratio) {
        Lane().ShowRemoteDragHand(ratio);
        Lane().PreviewBallArc(
            GameUtil::CaculateShootParam(ratio, velocityZMax, ballTrailLength, BowlingPlayConfig()));
    }

    void HideDrag() {
        Lane().HideRemoteDragHand();
        Lane().HideBallArcLine();
    }

    // ---- the throw

    int LastChosen() const {
        const auto& moves = Thrown().ballMoveDataList;
        const auto last =
            std::ranges::find(moves.rbegin(), moves.rend(), EBallMoveType::Choose, &BallMoveData::type);
        return last == moves.rend() ? Rack().front() : last->ballIndex;
    }

    void Release() {
        if (stage == Stage::Rack) LayOutRack();
        if (stage == Stage::Choose) ChooseBall(LastChosen());
        if (stage == Stage::Entering) engine::Tween::KillAll(Lane().bowlingBall().Owner(), true);
        stage = Stage::Pullback;
        HideDrag();
        // The swing is seen whole, also when the throw was told late.
        if (!Play().IsOlderMatch()) Play().Timer().ResetRoundEnterTime(Thrown().releaseTime);
        Play().throwParam = Thrown().throwParam;
        Play().HideCountdown(EPlayer::RemotePlayer);
        throwPos = Thrown().throwPos;
        const float speed = Thrown().throwParam.velocityZ;
        Play().TellSpeed(speed, velocityZMax);
        Thrown().throwTime = Thrown().releaseTime + GameUtil::GetThrowDuration(speed, Tuning());
        Lane().RemotePlayerThrowBallCam();
        Lane().Balls().SetTrailVisible();
        Pullback();
    }

    void Pullback() {
        if (UpdateBall(Play().TurnTime() - Thrown().releaseTime, Pace()) >= 0)
            GoTo(EBattleState::ThrowPlayback);
    }

    bool hasBegun = false; // the server has begun the turn
    Stage stage = Stage::Rack;
    std::optional<ChooseBowlingParam> returned; // a ball that was put back, until it rolls into its slot
    float across = 0;                           // where the ball is shown: metres to the right of the middle
    float velocityZMax = GameUtil::GetBallSpeed(0), ballTrailLength = 0; // of the chosen ball
    BattleRequests::Request<RemoteRoundCheckResponseData> checkRequest;
    engine::Connection chosen;
};
REGISTER_STATE("GameLogic.State.BattleState", RemotePrepareThrow)

}
