// What the tutorial says and shows over the lane: the host with his words, the hand that shows what to do,
// and the targets to which the player draws the stick. ToturialPlay tells it how far the player is.
#pragma once
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Text.h"
#include "game/play/battle/BallLabels.h"
#include "game/ui/framework/WindowBase.h"

namespace game {

class RegularBowlingScene;

class ToturialWindow final : public WindowBase {
public:
    static constexpr int kUpdateOrder = 60; // after the camera

    // ---- the lessons, in their order. `again`: after a try that has missed.
    void GotoStage1();                           // greets the player, until a tap
    void GotoNewStage1(const std::string& text); // says which ball to take; before both throws
    void ResetGameObject();                      // a ball is chosen
    void GotoStage2(bool again = false);         // draw the stick to the target in the middle
    void GotoStage3();                           // it is there: let go
    void GotoAdvancedStageStart();               // announces the second lesson, until a tap
    void GotoStage5(bool again = false);         // slide the ball
    void GotoStage6();                           // draw the stick to the target at the side
    void OnStage6EnterCircle();                  // it is there: let go
    void ErrorRelease();                         // the player has let go beside the target
    void HideToturial();
    bool IsMasked() const { return clickMask->IsActive(); } // a tap goes on, and touches nothing else

    // ---- the targets of both throws
    // Whether the stick is on the target. `ratio`: how far it is drawn, as in BowlingOperationUI::Listener.
    bool WithinStage1Area(engine::Vec2 ratio) const { return IsWithin(ratio, *middleArea); }
    bool WithinStage6Area(engine::Vec2 ratio) const { return IsWithin(ratio, *advancedArea); }
    engine::Vec2 MiddleTarget() const { return PixelsOf(*middleArea); } // pixels: where the finger belongs
    engine::Vec2 AdvancedTarget() const { return PixelsOf(*advancedArea); }
    std::optional<engine::Vec2> ShownDrag() const; // such a ratio, while the hand shows how to draw

    bool MayLeave() const override { return false; } // there is no way out yet
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    // What the hand shows.
    enum class Hint {
        None,
        Choose, // a tap on the ball in the middle
        DrawStraight,
        Slide,     // the ball, by a finger above it
        SlideBall, // the same by a finger on it, after a first try
        DrawAside
    };

    void OnEnterBegin(const std::any&) override;
    void OnLeaveBegin() override { offered.Reset(); }
    void OnChooseBallEnter(const std::vector<EquipItem>& items, const std::vector<BowlingBall*>& balls);

    void Say(const char* term, Hint shown = Hint::None);
    void ShowHint(Hint shown);
    void SetMask(bool isMask) { clickMask->SetActive(isMask); }
    // Where a target lies for a stick that is drawn so far, in canvas units, and the other way round.
    engine::Vec2 PlaceOf(engine::Vec2 ratio) const;
    engine::Vec2 RatioOf(engine::Vec2 place) const;
    bool IsWithin(engine::Vec2 ratio, const engine::Object& target) const;
    void Reached(engine::Object& target);
    static engine::Vec3 FingerAt(const engine::Object& target); // where the finger belongs, in the world
    static engine::Vec2 PixelsOf(const engine::Object& target);

    void PlaceTargets();
    void PlaceHost(RegularBowlingScene& lane);
    void MoveHand(RegularBowlingScene& lane);
    struct Way {
        engine::Vec3 from, to; // in the world
    };
    Way HandWay(RegularBowlingScene& lane, const BowlingBall& ball) const;

    Hint hint = Hint::None;
    float hintTime = 0;                      // seconds since the hand's movement has begun again
    engine::Handle<BowlingBall> offeredBall; // the one in the middle, while a ball is chosen
    engine::Connection offered;
    Part<> operationArea{this, "operationArea"};
    Part<> middleArea{this, "middleArea"}, advancedArea{this, "advancedArea"};
    Part<BallLabels> ballLabels{this, "ballLabels"};
    Part<> host{this, "host"};
    Part<> chooseTip{this, "chooseTip"};
    Part<engine::Text> words{this, "words"}, chooseText{this, "chooseText"};
    Part<> clickMask{this, "clickMask"};
    Part<engine::CanvasGroup> hand{this, "hand"};
    Part<> pullArrow{this, "pullArrow"};
};

}
