// What all plays with pins share: who throws, which round and throw it is, which pins stood before it and
// which have fallen. The states of a throw (game/play/throwing) call it as the ball rolls.
#pragma once
#include "common/lane/ThrowRecords.h"
#include "engine/base/Event.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/play/BowlingGameBase.h"
#include "game/simulation/PinController.h"

namespace game {

class BattleTipUI;
class BowlingScoreKeeper;

class RegularPlay : public BowlingGameBase {
public:
    RegularPlay();
    void Dispose() override;

    EPlayer currenPlayer = EPlayer::LocalPlayer;
    int currentRound = 0, currentThrow = 0; // from 1
    ThrowParam throwParam;                  // of the current throw

    // ---- for the states of a throw: aiming
    virtual void ShowChangeEquip() {} // the button that offers other balls and pins
    virtual void HideChangeEquip() {}
    // Shows how fast the ball will be, in metres a second. `fastest`: as this ball can be.
    void TellSpeed(float speed, float fastest);
    // `ratio`: 0 for the slowest throw, and 1 for this ball's fastest.
    virtual void ShowVelocity(float /*kmh*/, float /*ratio*/) {}
    // The name of a recorded strike that is shown in place of the throw; empty for a real one.
    virtual std::string ScriptedStrike() const { return {}; }

    // ---- the ball rolls
    void RunPhysics(bool run); // true: physics runs by itself, with the game's time
    void ShootBall();          // throws it by `throwParam`
    virtual void BallEnterGutter();
    void BallTooSlow();
    void BallEnterPinArea();
    // Once no pin is left standing, a strike or spare is shown again from close by: puts the pins back for
    // that. False, and nothing happens, if some still stand or fall.
    virtual bool TryReplay();
    void BeginReplay(bool isStrike); // its camera and banner

    // ---- the pins that stood when the throw began. One that falls counts as down, and lies once it is on
    // the floor.
    bool AreAllDown() const;
    bool DoAllLie(int pins = ~0) const; // of this mask; only for racks
    bool IsBallAmongPins() const;       // on a long field: the ball may still hit others
    bool IsCountFinal() const;          // none falls now, and none can be hit any more

    // ---- the result
    virtual void CheckThrowResult(); // counts what has fallen
    virtual void DisplayThrowResult();
    // What was seen of the throw since the ball left the hand.
    virtual void KeepRecord(const TutorialStrikeData& /*record*/) {}
    void EndCurrentThrow() { isCurrentThrowEnd = true; }

    BattleTipUI& Tips() const; // the banners over the lane, until a match is over

protected:
    virtual void OnRackFull() {} // the next throw begins with all pins
    void LetIntoGutter();        // as BallEnterGutter, but the camera stays as it is
    // Sets up the pins for the current throw: those that earlier throws of this round have left, or all.
    void ResetPins(const BowlingScoreKeeper& scores);

    int totalRound = 0;
    PinList startPins;              // that stood when the throw began
    int fallenPins = 0;             // a mask of those that it has knocked down; only the first 32 are in it
    int fallenCount = 0;            // how many it has knocked down
    bool isCurrentThrowEnd = false; // the play goes on in its next update

private:
    void OnChangeEquip();

    engine::Handle<BattleTipUI> tips;
    engine::Connection changeEquip;
};

}
