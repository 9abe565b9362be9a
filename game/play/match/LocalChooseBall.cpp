#include "game/core/signal/SignalMgr.h"
#include "game/play/match/BattleTimer.h"
#include "game/play/throwing/ChooseBallState.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

// The player picks a ball, and the opponent sees which. That counts only after the server has begun the turn.
class LocalChooseBall final : public MatchState<ChooseBallState> {
protected:
    void OnEnter() override {
        MatchState::OnEnter();
        SignalMgr::Raise<EGameEvent::TriggerChatBtn>(true);
    }

    void OnUpdate() override {
        if (!HasBegun()) return;
        if (early) {
            const int ball = *early;
            early.reset();
            OnChooseBall(ball);
        }
        MatchState::OnUpdate();
        Play().UpdateCountdown();
        if (Play().TurnTime() <= Tuning().throwMaxTime) return;
        Play().throwParam = {};
        Play().ThrowRequest(true, 0);
        Timeout();
    }

    void OnExit() override {
        MatchState::OnExit();
        SignalMgr::Raise<EGameEvent::ChooseBallConfirm>(); // for labels that else stay when time is up
    }

    void OnChooseBall(int ballIndex) override {
        const std::vector<int> balls = Match().GetCurrentBallIndexList();
        if (confirmed || ballIndex < 0 || ballIndex >= int(balls.size())) return;
        if (!HasBegun()) {
            early = ballIndex;
            return;
        }
        Play().TellOperation({.type = EBallMoveType::Choose, .ballIndex = balls[ballIndex]});
        MatchState::OnChooseBall(ballIndex);
    }

    void OnChooseBallComplete() override { GoTo(EBattleState::LocalMoveBall); }

private:
    // In the player's turn, the clock is a LocalBattleTimer.
    bool HasBegun() const { return static_cast<LocalBattleTimer&>(Play().Timer()).HasBegun(); }
    std::optional<int> early; // the ball that was picked before the server has begun the turn
};
REGISTER_STATE("GameLogic.State.BattleState", LocalChooseBall)

}
