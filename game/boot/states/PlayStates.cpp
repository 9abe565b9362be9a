// The states in which something is played. Each updates the module that plays it, and destroys that on
// leaving. Matches are also created by their state, other plays by GameFramework's functions.
#include "game/boot/states/MatchPlayState.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/core/state/StateBase.h"
#include "game/makers/TestDataPlay.h"
#include "game/play/BowlingChallengePlay.h"
#include "game/play/DominoBowlingPlay.h"
#include "game/play/DrunkBowlingPlay.h"
#include "game/play/SinglePlay.h"
#include "game/play/StrikeMasterPlay.h"
#include "game/play/ToturialPlay.h"
#include "game/play/match/MatchPlay.h"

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

// An older match, which is played by polls over HTTP. Polls rest while the state on top is called
// MatchPlayState: this one has another name, so that they go on.
class HttpMatchPlayState : public MatchPlayState {
protected:
    void CreateMatch() override { Module<MatchPlay>::Create(); }
    void DestroyMatch() override { Module<MatchPlay>::Destroy(); }
};

// Each is registered under its name, by which EGameState finds it.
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
REGISTER_STATE("GameLogic.State.GameState", HttpMatchPlayState)

// ---- matches

void MatchPlayState::CreateMatch() { Module<NewMatchPlay>::Create(); }
void MatchPlayState::DestroyMatch() { Module<NewMatchPlay>::Destroy(); }

void MatchPlayState::OnEnter() {
    CreateMatch();
    Watch();
}

void MatchPlayState::OnUpdate() {
    if (auto match = NewMatchPlay::Current()) match->Update();
}

void MatchPlayState::OnExit() {
    if (auto match = Module<MatchInfoKeeper>::Instance()) {
        if (match->matchType == EMatchType::Tournament)
            Preferences::TournamentCount = Preferences::TournamentCount + 1;
        if (match->matchType == EMatchType::Solo)
            Preferences::MainLadderCount = Preferences::MainLadderCount + 1;
    }
    StopWatching();
    DestroyMatch();
}

}
