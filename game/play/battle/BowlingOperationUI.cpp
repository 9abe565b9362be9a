#include "game/play/battle/BowlingOperationUI.h"
#include "game/simulation/TuningAssets.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/EquipValues.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/play/ToturialPlay.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"

namespace game {

// Canvas units: a hand that rests trembles no further.
static constexpr float kRests = 30;
static constexpr float kSteep = 0.7f; // of a pull from above the ball

using engine::Vec2;
using engine::Vec3;

REGISTER_COMPONENT(BowlingOperationUI)

BowlingOperationUI* BowlingOperationUI::Current() {
    const engine::Object* object = UIManager::Instance().userOperationUI();
    return object ? object->Get<BowlingOperationUI>() : nullptr;
}

void BowlingOperationUI::OnCreate() {
    touch.onTouchStart.Connect(this, &BowlingOperationUI::OnTouchStart);
    touch.onTouchHold.Connect(this, &BowlingOperationUI::OnTouchHold);
    touch.onTouchEnd.Connect(this, &BowlingOperationUI::OnTouchEnd);
    tipHome = opTip->Owner().rect->AnchoredPosition();
    Hide();
}

void BowlingOperationUI::OnUpdate() {
    touch.Update();
    if (pointer->IsActiveSelf()) PlaceAtBall(*pointer);
}

// While that is learned. As later, it takes a finger on the ball, or above it.
bool BowlingOperationUI::OnlySlides() {
    const ToturialPlay* lesson = Module<ToturialPlay>::Instance();
    return lesson && lesson->currentStage() == ToturialPlay::EStage::stage5;
}

// ---- what it does

void BowlingOperationUI::SetupParameter(Listener newListener) {
    listener = std::move(newListener);
    touchOnly = holdDisabled = false;
}

void BowlingOperationUI::SetupOnTouch(std::function<void()> onTouch) {
    listener.onTouch = std::move(onTouch);
    touchOnly = true;
}

void BowlingOperationUI::Enable() { enabled = true; }
void BowlingOperationUI::Disable() {
    enabled = false;
    if (holding) SignalMgr::Raise<EGameEvent::OnTouchEnd>(); // for all who listen: its real end isn't told
    Hide();
}

void BowlingOperationUI::Hide() {
    holding = dragging = false;
    pull->SetActive(false);
    HidePointer();
}

void BowlingOperationUI::EnableHold(std::function<void(Vec2)> onDrag) {
    holdDisabled = false;
    listener.onDrag = std::move(onDrag);
}
void BowlingOperationUI::DisableHold() {
    holdDisabled = true;
    listener.onDrag = nullptr;
}

void BowlingOperationUI::ShowDrawn(Vec2 ratio) {
    pull->SetActive(true);
    SetTouchPos(StickCentre() + Vec2{ratio.x * HandWidth(), -ratio.y * AreaHeight()});
}

void BowlingOperationUI::ErrorRelease() {
    constexpr float kWay = 26, kOnce = 0.06f;
    HidePointer();
    pull->SetActive(true);
    const Vec2 place = stick->AnchoredPosition();
    stick->SetAnchoredPosition(place - Vec2{kWay, 0});
    engine::Tween::Anchored(*stick, place + Vec2{kWay, 0}, kOnce)
        .SetCycles(6, engine::CycleMode::Yoyo)
        .OnComplete(engine::Guarded(this, &BowlingOperationUI::Hide));
}

void BowlingOperationUI::ShowPointer() {
    pointer->SetActive(true);
    PlaceAtBall(*pointer);
}
void BowlingOperationUI::HidePointer() {
    pointer->SetActive(false);
    SetPointerAngle(0);
}
void BowlingOperationUI::SetPointerAngle(float degrees) {
    pointer->SetLocalRotation(engine::Quat::Euler({0, 0, degrees}));
}

void BowlingOperationUI::ShowTip(const std::string& tip) {
    constexpr float kWay = 100, kSeconds = 1;
    engine::Object& object = opTip->Owner();
    engine::Tween::KillAll(object);
    object.SetActive(true);
    object.rect->SetAnchoredPosition(tipHome);
    opTip->SetText(tip);
    opTip->SetAlpha(1);
    engine::Tween::Anchored(*object.rect, tipHome + Vec2{0, kWay}, kSeconds);
    engine::Tween::Fade(*opTip, 0, kSeconds).OnComplete(engine::Guarded(this, [this] {
        opTip->Owner().SetActive(false);
    }));
}

// ---- the finger

float BowlingOperationUI::HandWidth() {
    return engine::Canvas::Main().Scale() * engine::Canvas::kDesignSize.x;
}

float BowlingOperationUI::Pixels(float units) const { return units * Owner().rect->FindCanvas()->Scale(); }
float BowlingOperationUI::AreaHeight() const {
    return Owner().rect->AnchorMax().y * float(engine::Screen::Height());
}
Vec2 BowlingOperationUI::StickCentre() const { return {float(engine::Screen::Width()) / 2, AreaHeight()}; }

void BowlingOperationUI::OnTouchStart(Touch& finger) {
    if (engine::CanvasInput::BeganOnInterface(finger.FingerID)) return;
    if (enabled)
        Take(finger);
    else
        early = finger.Time();
}

void BowlingOperationUI::Take(Touch& finger) {
    holding = !touchOnly;
    dragStart = finger.startPos;
    dragTime = finger.Time();
    places = finger.startPos.y > BallTop();
    grabs = !places && ReachesBall(finger) && !Module<ToturialPlay>::Instance();
    SignalMgr::Raise<EGameEvent::TriggerBattleChangeBtn>(false);
    if (listener.onTouch) listener.onTouch();
    if (holding && Pulls(finger)) BeginDrag(finger.Position());
}

// A finger that goes sideways places the ball, though it trembles and sinks a little.
bool BowlingOperationUI::Pulls(const Touch& finger) const {
    constexpr float kSinks = 160; // canvas units, at most
    if (OnlySlides() || !IsInArea(finger.Position())) return false;
    const Vec2 way = finger.Position() - finger.startPos;
    return !places || -way.y > std::clamp(std::abs(way.x) * kSteep, Pixels(kRests), Pixels(kSinks));
}

// Such a way may become a pull: the ball waits where it lies.
bool BowlingOperationUI::ComesDown(const Touch& finger) const {
    const Vec2 way = finger.Position() - finger.startPos;
    return !OnlySlides() && IsInArea(finger.startPos) && -way.y > std::abs(way.x) * kSteep;
}

// Beside the ball, or on it, the finger's first way shows what it wants.
void BowlingOperationUI::Decide(const Touch& finger, float after) {
    constexpr float kFlat = 0.35f;
    const Vec2 way = finger.Position() - finger.startPos;
    if (!grabs || way.Length() < Pixels(after)) return;
    grabs = false;
    places = -way.y < std::abs(way.x) * kFlat && way.y < std::abs(way.x);
    if (!places) return;
    dragging = false;
    pull->SetActive(false);
}

void BowlingOperationUI::BeginDrag(Vec2 finger) {
    dragging = true;
    dragStart.y = std::min(dragStart.y, AreaHeight()); // where it has crossed the line
    furthest = 0;
    HidePointer();
    pull->SetActive(true);
    SetTouchPos(finger);
}

void BowlingOperationUI::OnTouchHold(Touch& finger) {
    constexpr double kEarliest = 3; // seconds; a finger that has lain there for longer only rests
    constexpr float kTremor = 10;   // canvas units
    if (enabled && early && HasMoved() && finger.Time() - *std::exchange(early, {}) < kEarliest && !touchOnly)
        Take(finger);
    if (!holding || holdDisabled) return;
    Decide(finger, 2 * kRests);
    if (dragging) {
        if (finger.Position().y < dragStart.y)
            furthest = std::max(furthest, (finger.Position() - dragStart).Length());
        if (IsInArea(finger.Position())) return SetTouchPos(finger.Position());
        Hide(); // the throw is given up
        const auto onTap = listener.onTap;
        if (furthest < Pixels(kRests) && onTap) onTap(); // or was never begun
        return;
    }
    if (OnlySlides() && !ReachesBall(finger)) return;
    const bool comesDown = ComesDown(finger);
    const float slid = (comesDown ? dragStart : finger.Position()).x - finger.startPos.x;
    const bool isTremor = comesDown && std::abs(slid) < Pixels(kTremor);
    if (listener.onHorizonSlice) listener.onHorizonSlice(isTremor ? 0 : slid);
    if (Pulls(finger)) {
        if (sliceOnly)
            holding = false;
        else
            BeginDrag(finger.Position());
    } else if (!comesDown) {
        dragStart = finger.Position();
        dragTime = finger.Time();
    }
}

// A tap isn't, nor what has come back to where it began, or has gone up past the ball. A finger that taps in
// passing may stray further, and one that comes back from afar may lie anywhere on the ball.
bool BowlingOperationUI::IsPulled(const Touch& finger) const {
    constexpr double kTap = 0.1;                                            // real seconds
    constexpr float kShortest = 45, kStrays = 100, kFar = 200, kBack = 140; // canvas units
    const bool isTap = finger.Time() - dragTime < kTap;
    const auto ball = BallOnScreen(0);
    if (ball && finger.Position().y >= std::max(ball->y, dragStart.y)) return false;
    const float least = furthest > Pixels(kFar) ? kBack : isTap ? kStrays : kShortest;
    return (finger.Position() - dragStart).Length() >= Pixels(least);
}

void BowlingOperationUI::OnTouchEnd(Touch& finger) {
    early.reset();
    if (!enabled) return;
    SignalMgr::Raise<EGameEvent::OnTouchEnd>();
    Decide(finger, kRests);
    if (!std::exchange(holding, false) || !dragging) return;
    const bool isCanceled = finger.Phase() == engine::TouchPhase::Canceled;
    const bool isLetGo = !isCanceled && IsInArea(finger.Position()), isValid = isLetGo && IsPulled(finger);
    if (isValid) SetTouchPos(finger.Position());
    Hide();
    const auto onTap = listener.onTap;
    if (isValid || holdDisabled) {
        if (listener.onRelease) listener.onRelease(isCanceled || !finger.Moved);
    } else if (isLetGo && onTap) {
        onTap();
    }
}

// ---- what is seen

void BowlingOperationUI::SetTouchPos(Vec2 finger) {
    const Vec2 way = finger - StickCentre();
    const float furthest = AreaHeight() * BowlingPlayConfig().operationArea;
    const Vec2 seen{way.x, std::clamp(way.y, -furthest, furthest)};
    stick->SetAnchoredPosition(seen / stick->FindCanvas()->Scale());
    const float power = std::abs(seen.y) / furthest;
    if (auto* lane = RegularBowlingScene::Instance(); lane && lane->Balls().bowlingBall())
        ShowLine(*lane, seen, power);
    ShowPower(power);
    const auto onDrag = listener.onDrag; // which may replace itself
    if (onDrag) onDrag({way.x / HandWidth(), std::abs(way.y) / AreaHeight()});
}

// So many radii above its middle.
std::optional<Vec2> BowlingOperationUI::BallOnScreen(float above) const {
    auto* lane = RegularBowlingScene::Instance();
    const BowlingBall* ball = lane ? lane->Balls().bowlingBall() : nullptr;
    if (!ball) return {};
    const Vec3 place = ball->Owner().Position() + Vec3::Up() * (ball->realRadius() * above);
    return lane->cameraController->Owner().Need<engine::Camera>().WorldToScreen(place).XY();
}

// From where a finger is above it, though it may touch its edge. Without a ball, the area's upper line.
float BowlingOperationUI::BallTop() const {
    constexpr float kEdge = 0.7f;
    const auto top = BallOnScreen(kEdge);
    return top ? top->y : AreaHeight();
}

bool BowlingOperationUI::HasMoved() const {
    return (touch.Position() - touch.startPos).Length() > Pixels(kRests);
}

bool BowlingOperationUI::ReachesBall(const Touch& finger) const {
    const auto bottom = BallOnScreen(-1);
    return bottom && finger.startPos.y > bottom->y;
}

// Gives the ball's place on the screen.
Vec2 BowlingOperationUI::PlaceAtBall(engine::Object& object) const {
    const auto ball = BallOnScreen(0);
    if (!ball) return StickCentre();
    object.SetPosition(object.rect->FindCanvas()->FromScreen(*ball));
    return *ball;
}

// The ball stays free: stick and line are seen outside the gauge only.
void BowlingOperationUI::ShowLine(RegularBowlingScene& lane, Vec2 fromCentre, float power) {
    constexpr float kGauge = 150, kStick = 50, kBeside = 222; // canvas units
    const GameConfiguration& config = Tuning();
    const auto& camera = lane.cameraController->Owner().Need<engine::Camera>();
    const engine::Canvas& canvas = *gauge->rect->FindCanvas();
    const Vec2 ball = PlaceAtBall(*gauge);
    number->SetAnchoredPosition({ball.x > StickCentre().x ? -kBeside : kBeside, 0});

    const Vec2 way = StickCentre() + fromCentre - ball;
    const float length = way.Length() / canvas.Scale(), gap = length - kGauge - kStick;
    stickLook->alpha = engine::Clamp01(1 + gap / kStick);
    line->points.clear();
    for (int i = 0; i <= config.stickConnectLineResolution && gap > 0; i++) {
        const float part = float(i) / float(config.stickConnectLineResolution);
        const Vec2 point = ball + way * ((kGauge + gap * part) / length);
        line->points.push_back(camera.ScreenToWorld({point.x, point.y, config.stickConnectLineZDistance}));
    }
    lineFlow->speedX = engine::Lerp(config.lineSpeedRange.x, config.lineSpeedRange.y, power);
}

void BowlingOperationUI::ShowPower(float power) {
    const EquipItem* ball = Module<MatchInfoKeeper>::Instance()->curChooseBall();
    if (!ball) return;
    const EquipAttributeInfo info = GetEquipAttributeInfo(*ball);
    const float most = engine::Clamp01(info.RealSpeed() / info.RealTotalSpeed());
    powerMax->fill = most;
    powerNow->fill = power * most;
    powerText->SetText(std::to_string(std::lround(power * float(info.speed))));
    const bool isFull = power >= 1;
    if (isFull && !fullPower->IsActiveSelf()) { // the end of the pull is felt
        AudioManager::Instance().PlayEffect(AudioEnum::toggle);
        engine::Tween::KillAll(*gauge);
        gauge->SetLocalScale({1.14f, 1.14f, 1});
        engine::Tween::Scale(*gauge, {1, 1, 1}, 0.2f).SetEase(engine::Ease::OutBack);
    }
    fullPower->SetActive(isFull);
}

}
