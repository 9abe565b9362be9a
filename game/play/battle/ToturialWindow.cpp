#include "game/play/battle/ToturialWindow.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"
#include "engine/platform/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Need.h"
#include "game/data/GameResManager.h"
#include "game/play/ToturialPlay.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/transition/Restart.h"

using namespace engine;

namespace game {

// The host is the player's own character.
class TutorialCharacterView final : public View {
public:
    void OnCreate() override { characterImg->SetSprite(GameResManager::GetCharacterTexture()); }

private:
    Part<Image> characterImg{this, "."};
};
REGISTER_COMPONENT(TutorialCharacterView)

REGISTER_WINDOW(Toturial, ToturialWindow, Page, "Toturial", "新手教程界面")

namespace {

constexpr float kFingerAbove = 20;        // canvas units from a target's place up to where the finger belongs
constexpr float kRadius = 75;             // canvas units: of a target, as it is drawn
constexpr Vec3 kLedge{0, 0.915f, 10.32f}; // over the pits, as all halls are built: the host stands there
// The hand reaches its end after the second one, waits, and begins again after the first. In seconds.
constexpr float kCycle = 1.5f, kDrawn = 1;

Vec3 OnCanvas(RegularBowlingScene& lane, Vec3 place) {
    const auto& camera = lane.cameraController->Owner().Need<Camera>();
    return Canvas::Main().FromScreen(camera.WorldToScreen(place).XY());
}

}

// ---- coming and going

void ToturialWindow::OnCreate() {
    HideToturial();
    ResetGameObject();
}

void ToturialWindow::OnEnterBegin(const std::any&) {
    offered = SignalMgr::Subscribe<EGameEvent::ChooseBallEnter>(this, &ToturialWindow::OnChooseBallEnter);
}

void ToturialWindow::OnChooseBallEnter(const std::vector<EquipItem>&,
                                       const std::vector<BowlingBall*>& balls) {
    offeredBall = balls.size() > 1 ? balls[1] : nullptr;
}

// ---- the lessons

void ToturialWindow::Say(const char* term, Hint shown) {
    words->SetKey(term);
    Restart(*host);
    ShowHint(shown);
    middleArea->SetActive(shown == Hint::DrawStraight);
    advancedArea->SetActive(shown == Hint::DrawAside);
    for (Object* target : {middleArea.Get(), advancedArea.Get()}) ApplyStyle(*target, "target-open");
}

void ToturialWindow::ShowHint(Hint shown) {
    hint = shown;
    hintTime = 0;
}

void ToturialWindow::HideToturial() {
    ShowHint(Hint::None);
    for (Object* shown : {host.Get(), middleArea.Get(), advancedArea.Get()}) shown->SetActive(false);
}

void ToturialWindow::GotoStage1() {
    Say("tutorial_welcome");
    SetMask(true);
}

void ToturialWindow::GotoNewStage1(const std::string& text) {
    HideToturial();
    SetMask(false);
    ShowChooseTip(*chooseTip);
    chooseText->SetText(text);
    ShowHint(Hint::Choose);
}

void ToturialWindow::ResetGameObject() {
    chooseTip->SetActive(false);
    ballLabels->Hide();
    SetMask(false);
    ShowHint(Hint::None);
}

void ToturialWindow::GotoStage2(bool again) {
    ResetGameObject();
    Say(again ? "tutorial_too_early" : "tutorial_dot", Hint::DrawStraight);
}
void ToturialWindow::GotoStage3() { Reached(*middleArea); }

void ToturialWindow::GotoAdvancedStageStart() {
    Say("tutorial_next");
    SetMask(true);
}
void ToturialWindow::GotoStage5(bool again) {
    if (again) return Say("tutorial_slide_again", Hint::SlideBall);
    Say("tutorial_slide", Hint::Slide);
}
void ToturialWindow::GotoStage6() { Say("tutorial_curve", Hint::DrawAside); }
void ToturialWindow::OnStage6EnterCircle() { Reached(*advancedArea); }

void ToturialWindow::Reached(Object& target) {
    Say("tutorial_release");
    target.SetActive(true);
    ApplyStyle(target, "target-reached");
    Restart(NeedChild(target, "reached"));
}

void ToturialWindow::ErrorRelease() {
    constexpr float kWay = 20, kSeconds = 0.06f;       // of each movement to the side
    const bool isAside = advancedArea->IsActiveSelf(); // there is one target at a time
    Say("tutorial_too_early", isAside ? Hint::DrawAside : Hint::None);
    Object& target = isAside ? *advancedArea : *middleArea;
    target.SetActive(true);
    Object& look = NeedChild(target, "look");
    Tween::KillAll(look, true);
    Tween::Anchored(*look.rect, {kWay, kKeep}, kSeconds).SetCycles(6, CycleMode::Yoyo);
}

// ---- targets

Vec2 ToturialWindow::PlaceOf(Vec2 ratio) const {
    return {ratio.x * Canvas::kDesignSize.x, -kFingerAbove - ratio.y * operationArea->rect->Size().y};
}

Vec2 ToturialWindow::RatioOf(Vec2 place) const {
    return {place.x / Canvas::kDesignSize.x, (-kFingerAbove - place.y) / operationArea->rect->Size().y};
}

bool ToturialWindow::IsWithin(Vec2 ratio, const Object& target) const {
    ratio.y = std::min(BowlingPlayConfig().operationArea, ratio.y); // the stick can go no further
    return (PlaceOf(ratio) - target.rect->AnchoredPosition()).Length() < kRadius;
}

Vec3 ToturialWindow::FingerAt(const Object& target) { return target.ToWorld({0, kFingerAbove, 0}); }
Vec2 ToturialWindow::PixelsOf(const Object& target) { return Canvas::Main().ToScreen(FingerAt(target)); }

std::optional<Vec2> ToturialWindow::ShownDrag() const {
    const bool aside = hint == Hint::DrawAside;
    if ((hint != Hint::DrawStraight && !aside) || hand->alpha <= 0) return {};
    const Object& target = aside ? *advancedArea : *middleArea;
    return RatioOf(target.rect->AnchoredPosition()) * Apply(Ease::InOutSine, Clamp01(hintTime / kDrawn));
}

// ---- what moves

void ToturialWindow::OnLateUpdate() {
    PlaceTargets();
    RegularBowlingScene* lane = RegularBowlingScene::Instance();
    if (!lane || !lane->cameraController) return;
    PlaceHost(*lane);
    MoveHand(*lane);
}

void ToturialWindow::PlaceTargets() {
    middleArea->rect->SetAnchoredPosition(PlaceOf({0, BowlingPlayConfig().operationArea}));
    // The place is given for a window of the design's size. In others, the same pull leads to it.
    const float designHeight = operationArea->rect->AnchorMax().y * Canvas::kDesignSize.y;
    const Vec2 place = Tuning().tutorialDragPos;
    const float height = operationArea->rect->Size().y;
    advancedArea->rect->SetAnchoredPosition(
        {place.x, (place.y + kFingerAbove) * height / designHeight - kFingerAbove});
}

void ToturialWindow::PlaceHost(RegularBowlingScene& lane) {
    const Vec3 ledge = host->Parent()->ToLocal(OnCanvas(lane, kLedge));
    const float highest = host->Parent()->rect->LocalRect().Max().y - host->rect->Size().y;
    Vec3 place = host->LocalPosition();
    place.y = std::min(ledge.y, highest);
    host->SetLocalPosition(place);
}

// Again and again, until the player touches the screen.
void ToturialWindow::MoveHand(RegularBowlingScene& lane) {
    constexpr float kFadesPerSecond = 6;
    hintTime += Clock::FrameDelta();
    if (hintTime > kCycle) hintTime = 0;
    const bool draws = hint == Hint::DrawStraight || hint == Hint::DrawAside;
    const BowlingBall* ball = hint == Hint::Choose ? offeredBall.Get() : lane.Balls().bowlingBall();
    const bool isShown = hint != Hint::None && ball && Input::Touches().empty();
    hand->alpha = isShown ? Clamp01(std::min(hintTime, kCycle - hintTime) * kFadesPerSecond) : 0;
    pullArrow->SetActive(isShown && draws);
    if (!isShown) return;
    const auto [from, to] = HandWay(lane, *ball);
    const float part = Apply(Ease::InOutSine, Clamp01(hintTime / kDrawn));
    hand->Owner().SetPosition(Lerp(from, to, part));
    const float scale = hint == Hint::Choose ? 1.15f - 0.15f * part : 1; // a tap comes down from above
    hand->Owner().SetLocalScale(Vec3::One() * scale);
    if (!draws) return;
    const Vec2 way = (to - from).XY();
    pullArrow->SetPosition(Lerp(from, to, Lerp(0.35f, 0.75f, part)));
    pullArrow->SetLocalRotation(Quat::Euler({0, 0, ToDegrees(std::atan2(way.x, -way.y))}));
}

// From the ball to where the ball, or the stick, should go.
ToturialWindow::Way ToturialWindow::HandWay(RegularBowlingScene& lane, const BowlingBall& ball) const {
    const Vec3 ballPlace = OnCanvas(lane, ball.Owner().Position());
    switch (hint) {
    case Hint::None:
    case Hint::Choose:
        return {ballPlace, ballPlace};
    case Hint::DrawStraight:
        return {ballPlace, FingerAt(*middleArea)};
    case Hint::DrawAside:
        return {ballPlace, FingerAt(*advancedArea)};
    case Hint::Slide:
    case Hint::SlideBall:
        break;
    }
    constexpr float kAboveArea = 150; // canvas units
    Vec3 finger = operationArea->ToLocal(ballPlace);
    if (hint == Hint::Slide) finger.y = operationArea->rect->LocalRect().Max().y + kAboveArea;
    const Vec3 from = operationArea->ToWorld(finger);
    const float metres = ToturialPlay::kSpot - lane.GetBallHorizonNormalizePos();
    finger.x += metres / lane.SlideOfScreen() * Canvas::kDesignSize.x;
    return {from, operationArea->ToWorld(finger)};
}

}
