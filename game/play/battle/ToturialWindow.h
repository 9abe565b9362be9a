// What the tutorial says and shows over the lane: the host with his words, the hand that shows what to do,
// and the targets for the finger. ToturialPlay tells it how far the player is.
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

    void GotoStage1();                           // the greeting, until a tap
    void GotoNewStage1(const std::string& text); // which ball to take
    void GotoStage2(bool again = false);
    void GotoStage3();
    void GotoAdvancedStageStart(); // until a tap
    void GotoStage5(bool again = false);
    void GotoStage6();
    void OnStage6EnterCircle();
    void HideToturial();
    void ErrorRelease();    // let go beside the target
    void ResetGameObject(); // a ball is chosen
    bool IsMasked() const { return clickMask->IsActive(); }

    // Whether the stick is on the target; `ratio` as BowlingOperationUI tells it.
    bool WithinStage1Area(engine::Vec2 ratio);
    bool WithinStage6Area(engine::Vec2 ratio);
    engine::Vec2 MiddleTarget() const { return PixelsOf(*middleArea); } // where the finger belongs
    engine::Vec2 AdvancedTarget() const { return PixelsOf(*advancedArea); }
    std::optional<engine::Vec2> ShownDrag() const; // such a ratio, while the hand draws

    bool MayLeave() const override { return false; } // there is no way out yet
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    enum class Hint { None, Choose, DrawStraight, Slide, SlideBall, DrawAside };

    void OnEnterBegin(const std::any&) override;
    void OnLeaveBegin() override { offered.Reset(); }
    void OnChooseBallEnter(const std::vector<EquipItem>& items, const std::vector<BowlingBall*>& balls);

    void Say(const char* term, Hint shown = Hint::None);
    void SetMask(bool isMask) { clickMask->SetActive(isMask); }
    bool IsWithin(engine::Vec2 ratio, engine::Object& target) const;
    void Reached(engine::Object& target);
    static engine::Vec3 FingerAt(const engine::Object& target); // on the canvas
    static engine::Vec2 PixelsOf(const engine::Object& target);

    void PlaceHost(RegularBowlingScene& lane);
    void MoveHand(RegularBowlingScene& lane);

    Hint hint = Hint::None;
    float hintTime = 0;
    engine::Handle<BowlingBall> offeredBall;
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
