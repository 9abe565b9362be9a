// The states of play. Each drives one play module and ends it on leaving.
#include "engine/base/Clock.h"
#include "game/boot/states/MatchPlayState.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/StateBase.h"
#include "game/makers/TestDataPlay.h"
#include "game/play/BowlingChallengePlay.h"
#include "game/play/DominoBowlingPlay.h"
#include "game/play/DrunkBowlingPlay.h"
#include "game/play/NewMatchPlay.h"
#include "game/play/RTMatchPlay.h"
#include "game/play/SinglePlay.h"
#include "game/play/StrikeMasterPlay.h"
#include "game/play/ToturialPlay.h"

namespace game {

namespace {

template <class Play> class PlayState : public StateBase {
protected:
    void OnUpdate() override {
        if (Play* play = Module<Play>::Instance()) play->Update();
    }
    void OnExit() override { Module<Play>::Destroy(); }
};

template <class Play> class FunPlayState : public PlayState<Play> {
protected:
    void OnExit() override {
        PlayState<Play>::OnExit();
        Preferences::FunCount = Preferences::FunCount + 1;
    }
};

}

// Makes its play itself, which runs on its own.
class RTMatchPlayState : public StateBase {
protected:
    void OnEnter() override { Module<RTMatchPlay>::Create(); }
    void OnExit() override { Module<RTMatchPlay>::Destroy(); }
};

class SinglePlayState : public PlayState<SinglePlay> {};
class TestDataPlayState : public PlayState<TestDataPlay> {};
class ToturialPlayState : public PlayState<ToturialPlay> {};
class BowlingChallengeState : public PlayState<BowlingChallengePlay> {};
class DrunkBowlingState : public FunPlayState<DrunkBowlingPlay> {};
class DominoBowlingState : public FunPlayState<DominoBowlingPlay> {};
class StrikeMasterState : public FunPlayState<StrikeMasterPlay> {};
REGISTER_STATE("GameLogic.State.GameState", SinglePlayState)
REGISTER_STATE("GameLogic.State.GameState", TestDataPlayState)
REGISTER_STATE("GameLogic.State.GameState", ToturialPlayState)
REGISTER_STATE("GameLogic.State.GameState", BowlingChallengeState)
REGISTER_STATE("GameLogic.State.GameState", DrunkBowlingState)
REGISTER_STATE("GameLogic.State.GameState", DominoBowlingState)
REGISTER_STATE("GameLogic.State.GameState", StrikeMasterState)
REGISTER_STATE("GameLogic.State.GameState", MatchPlayState)
REGISTER_STATE("GameLogic.State.GameState", RTMatchPlayState)

void MatchPlayState::OnEnter() {
    Module<NewMatchPlay>::Create();
    toBackground =
        SignalMgr::Subscribe<EGameEvent::SwitchToBackground>(this, &MatchPlayState::OnSwitchToBackground);
    toGame = SignalMgr::Subscribe<EGameEvent::SwitchToGame>(this, &MatchPlayState::OnSwitchToGame);
}

void MatchPlayState::OnUpdate() {
    if (auto match = Module<NewMatchPlay>::Instance()) match->Update();
}

void MatchPlayState::OnExit() {
    if (auto match = Module<MatchInfoKeeper>::Instance()) {
        if (match->matchType == EMatchType::Tournament)
            Preferences::TournamentCount = Preferences::TournamentCount + 1;
        if (match->matchType == EMatchType::Solo)
            Preferences::MainLadderCount = Preferences::MainLadderCount + 1;
    }
    toBackground.Reset();
    toGame.Reset();
    Module<NewMatchPlay>::Destroy();
}

void MatchPlayState::OnSwitchToBackground() {
    if (!std::exchange(inGame, false)) return;
    leaveTime = engine::Clock::RealTime();
}

void MatchPlayState::OnSwitchToGame() {
    if (std::exchange(inGame, true)) return;
    leaveDuration += float(engine::Clock::RealTime() - leaveTime);
}

void MatchPlayState::MinusLeaveDuration(float duration) {
    leaveDuration = std::max(0.f, leaveDuration - std::max(0.f, duration));
}

void MatchPlayState::AddLeaveDuration(float duration) { leaveDuration += std::max(0.f, duration); }

}
