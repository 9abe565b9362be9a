// The banners above the lane, of which one is seen at a time: whose turn it is, and what a throw has done.
// Every play with pins has them (RegularPlay::Tips). They go by themselves.
#pragma once
#include "common/rules/ScoreKeeper.h"
#include "engine/canvas/Text.h"
#include "game/core/audio/AudioEnum.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/transition/Transition.h"

namespace game {

class BattleTipUI final : public View {
public:
    // After a tie, the last round is played again.
    void YourTurn(int round, bool isTieBreak = false);
    void OpponentTurn(int round, bool isTieBreak = false);
    // The banner for a throw that was counted: `knocked` pins fell in it.
    void ThrowResult(ERoundStatus status, int knocked);
    void Strike();
    void Spare() { Show(spare, AudioEnum::spare); }
    void Miss() { Show(miss, AudioEnum::miss); }
    void Score(int score);
    void Replay() { Show(replay, AudioEnum::None); } // a strike or spare is shown once more
    void Timeout() { Show(timeout, AudioEnum::timeout); }
    void RematchLastRound() { Show(rematch, AudioEnum::rematchLastRound); } // after a tie
    void Clear(); // at once, when the player should see the pins

    void OnCreate() override;

private:
    using Banner = Part<MonoTransition>;
    std::array<Banner*, 8> Banners() {
        return {&strike, &spare, &miss, &score, &replay, &timeout, &rematch, &turn};
    }
    void Show(Banner& banner, AudioEnum sound);
    void ShowTurn(const std::string& text, const std::string& round, const char* look, AudioEnum sound);

    Banner strike{this, "strike"}, spare{this, "spare"}, miss{this, "miss"}, score{this, "score"};
    Banner replay{this, "replay"}, timeout{this, "timeout"}, rematch{this, "rematch"}, turn{this, "turn"};
    Part<engine::Text> scoreText{this, "number"};
    Part<> scoreEffect{this, "many"};
    Part<> turnPanel{this, "turnPanel"};
    Part<engine::Text> roundText{this, "round"}, turnText{this, "whose"};
};

}
