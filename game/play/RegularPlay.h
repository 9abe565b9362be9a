// What all plays on a lane of pins share: who throws, which round and throw it is, and which pins stand.
#pragma once
#include "common/lane/ThrowRecords.h"
#include "engine/base/Event.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/play/BowlingGameBase.h"
#include "game/simulation/PinController.h"

namespace game {

class BattleTipUI;
class BattleWindow;
class BowlingScoreKeeper;

class RegularPlay : public BowlingGameBase {
public:
    RegularPlay();
    void Dispose() override;

    EPlayer currenPlayer = EPlayer::LocalPlayer;
    int currentRound = 0, currentThrow = 0; // from 1
    ThrowParam throwParam;                  // of the current throw

    // ---- for the states of a throw
    void ShootBall(); // with throwParam
    virtual void BallEnterGutter();
    void BallTooSlow();
    void BallEnterPinArea();
    bool AreAllDown() const; // the pins that stood
    // Once nothing is left standing: puts the pins back, to be shown falling once more from close by.
    virtual bool LookAgain();
    void BeginReplay(bool isStrike);    // its camera and banner
    bool DoAllLie(int pins = ~0) const; // of a rack: they aren't on their way down any more
    bool IsBallAmongPins() const;       // of a long field, on its way to others
    bool IsCountFinal() const;          // no pin falls any more
    virtual void CheckThrowResult();    // counts what has fallen
    virtual void DisplayThrowResult();
    void EndCurrentThrow() { isCurrentThrowEnd = true; }
    virtual void ShowVelocity(float /*kmh*/, float /*ratio*/) {} // `ratio` within what the ball can do
    void RunPhysics(bool run); // as time passes; off, throws step it by hand
    // What was seen of the throw since the ball left the hand.
    virtual void KeepRecord(const TutorialStrikeData& /*record*/) {}
    virtual void ShowChangeEquip() {}
    virtual void HideChangeEquip() {}
    // A recorded strike to be shown in place of the throw; empty for a real one.
    virtual std::string ScriptedStrike() const { return {}; }
    BattleTipUI& Tips() const;

protected:
    void LetIntoGutter(); // without a camera
    // Sets up the pins for the current throw, by what the earlier ones of this round have left.
    void ResetPins(const BowlingScoreKeeper& scores);

    engine::Handle<BattleWindow> battleWindow;
    int totalRound = 0;
    PinList startPins;   // that stood when the throw began
    int fallenPins = 0;  // mask of those that it knocked down; of a rack, not of larger fields
    int fallenCount = 0; // all of them
    bool isCurrentThrowEnd = false;

private:
    void OnChangeEquip();

    engine::Handle<BattleTipUI> tips;
    engine::Connection changeEquip;
};

}
