// What is seen of a pull that throws: the stick under the finger, the line from the ball to it, and around
// the ball a gauge of its power. The stick begins in the middle of the upper line of the area in which it can
// be drawn, the lower part of the screen. BowlingOperationUI derives from this, and understands the finger.
#pragma once
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/render/LineRenderer.h"
#include "game/core/util/UVCoordsOffset.h"
#include "game/ui/framework/View.h"

namespace game {

class RegularBowlingScene;

class ThrowStick : public View {
public:
    // In pixels, that of an upright screen: the same movement throws the same in a wide window.
    static float HandWidth();

    // Without a finger. `ratio`: to the right in shares of HandWidth, and down in those of the area's height.
    void ShowDrawn(engine::Vec2 ratio);
    virtual void Hide();

    // ---- for lessons
    void ErrorRelease(); // the stick shakes its head where it was let go, and goes
    void ShowPointer();  // around the ball, until the stick is drawn again or has gone
    void HidePointer();
    void SetPointerAngle(float degrees);  // to the left of straight ahead
    void ShowTip(const std::string& tip); // floats up and away

    void OnCreate() override;
    void OnUpdate() override;

protected:
    void ShowStick();
    void HideStick() { pull->SetActive(false); }
    void DrawTo(engine::Vec2 finger); // in pixels; the stick itself goes no further than a full pull

    // ---- places, in pixels
    float Pixels(float units) const;  // of the canvas
    float AreaHeight() const;         // its upper line, from the bottom of the screen
    engine::Vec2 StickCentre() const; // where the stick begins, on that line
    // So many radii above the ball's middle; empty without a ball.
    std::optional<engine::Vec2> BallOnScreen(float radiiAbove) const;

private:
    void PlaceAtBall(engine::Object& object) const;
    void ShowGauge(engine::Vec2 ball);
    void ShowLine(const RegularBowlingScene& lane, engine::Vec2 ball, engine::Vec2 way);
    void ShowPower(float power);
    void ShowFullPull();

    Part<> pull{this, "pull"}; // all but pointer and words
    Part<engine::RectTransform> stick{this, "stick"};
    Part<engine::CanvasGroup> stickLook{this, "stick"};
    Part<engine::LineRenderer> line{this, "line"};
    Part<UVCoordsOffset> lineFlow{this, "line"};
    Part<> gauge{this, "gauge"}; // around the ball
    Part<engine::Image> powerMax{this, "powerMax"}, powerNow{this, "powerNow"};
    Part<engine::RectTransform> number{this, "number"}; // beside the gauge, where no finger hides it
    Part<engine::Text> powerText{this, "powerText"};
    Part<> fullPower{this, "fullPower"};
    Part<> pointer{this, "pointer"};
    Part<engine::Text> opTip{this, "tip"};
    engine::Vec2 tipHome;
};

}
