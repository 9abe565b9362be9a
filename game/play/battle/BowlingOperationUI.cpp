#include "game/play/battle/BowlingOperationUI.h"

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
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/UIManager.h"

namespace game {

static constexpr float kTremor = 30;  // canvas units: a resting hand moves no further
static constexpr float kSteep = 0.7f; // a way that goes down by more than this share of its width is a pull

using engine::Vec2;
using engine::Vec3;

// Calls a copy, since who listens may set up another listener meanwhile.
template <class F, class... A> static void TellListener(F listens, A... heard) {
    if (listens) listens(heard...);
}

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

// ---- for whoever listens

void BowlingOperationUI::SetupParameter(Listener newListener) {
    listener = std::move(newListener);
    mode = Mode::Throws;
}

void BowlingOperationUI::SetupOnTouch(std::function<void()> onTouch) {
    listener.onTouch = std::move(onTouch);
    mode = Mode::OnlyTells;
}

void BowlingOperationUI::Enable() { enabled = true; }
void BowlingOperationUI::Disable() {
    enabled = false;
    // Others wait for the end of the touch, whose real end isn't told any more.
    if (use != Use::None) SignalMgr::Raise<EGameEvent::OnTouchEnd>();
    Hide();
}

void BowlingOperationUI::Hide() {
    use = Use::None;
    pull->SetActive(false);
    HidePointer();
}

void BowlingOperationUI::EnableHold(std::function<void(Vec2)> onDrag) {
    mode = Mode::Throws;
    listener.onDrag = std::move(onDrag);
}
void BowlingOperationUI::DisableHold() {
    mode = Mode::HoldsStick;
    listener.onDrag = nullptr;
}

void BowlingOperationUI::ShowDrawn(Vec2 ratio) {
    pull->SetActive(true);
    SetTouchPos(StickCentre() + Vec2{ratio.x * HandWidth(), -ratio.y * AreaHeight()});
}

void BowlingOperationUI::ErrorRelease() {
    constexpr float kWay = 26;        // canvas units to each side
    constexpr float kSeconds = 0.06f; // from one side to the other
    HidePointer();
    pull->SetActive(true);
    const Vec2 place = stick->AnchoredPosition();
    stick->SetAnchoredPosition(place - Vec2{kWay, 0});
    engine::Tween::Anchored(*stick, place + Vec2{kWay, 0}, kSeconds)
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

void BowlingOperationUI::OnTouchStart(Touch& finger) {
    if (engine::CanvasInput::BeganOnInterface(finger.FingerID)) return;
    if (enabled)
        Take(finger);
    else
        early = finger.Time();
}

void BowlingOperationUI::Take(Touch& finger) {
    use = mode == Mode::OnlyTells ? Use::None : Use::Slides;
    dragStart = finger.startPos;
    dragTime = finger.Time();
    const bool isTutorial = Module<ToturialPlay>::Instance();
    if (finger.startPos.y > BallTop())
        wish = Wish::Slide;
    else
        wish = ReachesBall(finger) && !isTutorial ? Wish::Open : Wish::Pull;
    SignalMgr::Raise<EGameEvent::TriggerBattleChangeBtn>(false);
    TellListener(listener.onTouch);
    if (use != Use::None && BeginsPull(finger)) BeginPull(finger.Position());
}

// Only if it moves, and hasn't lain there for long.
void BowlingOperationUI::TakeEarly(Touch& finger) {
    constexpr double kLongest = 3; // seconds
    const bool isFresh = finger.Time() - *early < kLongest;
    early.reset();
    if (isFresh && mode != Mode::OnlyTells) Take(finger);
}

void BowlingOperationUI::OnTouchHold(Touch& finger) {
    if (enabled && early && HasMoved()) TakeEarly(finger);
    if (use == Use::None || mode == Mode::HoldsStick) return;
    Decide(finger, 2 * kTremor);
    if (use == Use::Draws)
        FollowPull(finger);
    else
        FollowSlide(finger);
}

// After the first `units` of its way, a finger that came down beside the ball or on it has shown what it
// wants.
void BowlingOperationUI::Decide(const Touch& finger, float units) {
    constexpr float kFlat = 0.35f; // a way that goes down by less than this share of its width is a slide
    const Vec2 way = finger.Position() - finger.startPos;
    if (wish != Wish::Open || way.Length() < Pixels(units)) return;
    const bool isFlat = -way.y < std::abs(way.x) * kFlat && way.y < std::abs(way.x);
    wish = isFlat ? Wish::Slide : Wish::Pull;
    if (!isFlat) return;
    if (use == Use::Draws) use = Use::Slides;
    pull->SetActive(false);
}

void BowlingOperationUI::FollowSlide(const Touch& finger) {
    constexpr float kLeast = 10; // canvas units: a finger on its way down slides no less
    if (OnlySlides() && !ReachesBall(finger)) return;
    const bool goesDown = GoesDown(finger); // this may become a pull, for which the ball waits where it lies
    const float slid = (goesDown ? dragStart : finger.Position()).x - finger.startPos.x;
    const bool isTremor = goesDown && std::abs(slid) < Pixels(kLeast);
    TellListener(listener.onHorizonSlice, isTremor ? 0 : slid);
    if (BeginsPull(finger)) {
        if (sliceOnly)
            use = Use::None;
        else
            BeginPull(finger.Position());
    } else if (!goesDown) {
        dragStart = finger.Position();
        dragTime = finger.Time();
    }
}

void BowlingOperationUI::BeginPull(Vec2 finger) {
    use = Use::Draws;
    dragStart.y = std::min(dragStart.y, AreaHeight()); // where it has crossed the area's line
    furthest = 0;
    HidePointer();
    pull->SetActive(true);
    SetTouchPos(finger);
}

void BowlingOperationUI::FollowPull(const Touch& finger) {
    if (finger.Position().y < dragStart.y)
        furthest = std::max(furthest, (finger.Position() - dragStart).Length());
    if (IsInArea(finger.Position())) return SetTouchPos(finger.Position());
    Hide(); // the finger has left the area: the throw is given up, or was never begun
    const bool hasPulled = furthest >= Pixels(kTremor);
    if (!hasPulled) TellListener(listener.onTap);
}

void BowlingOperationUI::OnTouchEnd(Touch& finger) {
    early.reset();
    if (!enabled) return;
    SignalMgr::Raise<EGameEvent::OnTouchEnd>();
    Decide(finger, kTremor);
    if (use != Use::Draws) {
        use = Use::None;
        return;
    }
    const bool isCanceled = finger.Phase() == engine::TouchPhase::Canceled;
    const bool isLetGo = !isCanceled && IsInArea(finger.Position());
    const bool isThrow = isLetGo && IsThrow(finger);
    if (isThrow) SetTouchPos(finger.Position());
    Hide();
    if (isThrow || mode == Mode::HoldsStick)
        TellListener(listener.onRelease, isCanceled || !finger.Moved);
    else if (isLetGo)
        TellListener(listener.onTap);
}

// ---- what its way means

// A finger that slides the ball may tremble and sink a little: only a steep way down is a pull.
bool BowlingOperationUI::BeginsPull(const Touch& finger) const {
    constexpr float kMostSunk = 160; // canvas units
    if (OnlySlides() || !IsInArea(finger.Position())) return false;
    if (wish != Wish::Slide) return true;
    const Vec2 way = finger.Position() - finger.startPos;
    return -way.y > std::clamp(std::abs(way.x) * kSteep, Pixels(kTremor), Pixels(kMostSunk));
}

bool BowlingOperationUI::GoesDown(const Touch& finger) const {
    const Vec2 way = finger.Position() - finger.startPos;
    return !OnlySlides() && IsInArea(finger.startPos) && -way.y > std::abs(way.x) * kSteep;
}

// While the tutorial teaches to slide the ball.
bool BowlingOperationUI::OnlySlides() {
    const ToturialPlay* lesson = Module<ToturialPlay>::Instance();
    return lesson && lesson->currentStage() == ToturialPlay::EStage::stage5;
}

// Whether the pull that ends here throws. A tap doesn't, nor a pull that has come back to where it began, or
// has gone up past the ball. How long a pull has to be depends on how far it has been.
bool BowlingOperationUI::IsThrow(const Touch& finger) const {
    constexpr double kTapSeconds = 0.1;
    // Canvas units from the start: any pull, a tap in passing, and one that has been far away and comes back,
    // which may end anywhere on the ball.
    constexpr float kLeast = 45, kLeastOfTap = 100, kFar = 200, kLeastFromAfar = 140;
    const auto ball = BallOnScreen(0);
    if (ball && finger.Position().y >= std::max(ball->y, dragStart.y)) return false;
    float least = kLeast;
    if (finger.Time() - dragTime < kTapSeconds) least = kLeastOfTap;
    if (furthest > Pixels(kFar)) least = kLeastFromAfar;
    return (finger.Position() - dragStart).Length() >= Pixels(least);
}

// ---- places

float BowlingOperationUI::HandWidth() {
    return engine::Canvas::Main().Scale() * engine::Canvas::kDesignSize.x;
}
float BowlingOperationUI::Pixels(float units) const { return units * Owner().rect->FindCanvas()->Scale(); }
float BowlingOperationUI::AreaHeight() const {
    return Owner().rect->AnchorMax().y * float(engine::Screen::Height());
}
Vec2 BowlingOperationUI::StickCentre() const { return {float(engine::Screen::Width()) / 2, AreaHeight()}; }

std::optional<Vec2> BowlingOperationUI::BallOnScreen(float radiiAbove) const {
    auto* lane = RegularBowlingScene::Instance();
    const BowlingBall* ball = lane ? lane->Balls().bowlingBall() : nullptr;
    if (!ball) return {};
    const Vec3 place = ball->Owner().Position() + Vec3::Up() * (ball->realRadius() * radiiAbove);
    return lane->cameraController->Owner().Need<engine::Camera>().WorldToScreen(place).XY();
}

// A finger above this is above the ball, though it may touch its edge. Without a ball, it is the area's upper
// line.
float BowlingOperationUI::BallTop() const {
    constexpr float kEdge = 0.7f; // radii
    const auto top = BallOnScreen(kEdge);
    return top ? top->y : AreaHeight();
}

bool BowlingOperationUI::ReachesBall(const Touch& finger) const {
    const auto bottom = BallOnScreen(-1);
    return bottom && finger.startPos.y > bottom->y;
}

bool BowlingOperationUI::HasMoved() const {
    return (touch.Position() - touch.startPos).Length() > Pixels(kTremor);
}

// ---- what is seen

void BowlingOperationUI::SetTouchPos(Vec2 finger) {
    const Vec2 way = finger - StickCentre();
    const float fullPull = AreaHeight() * BowlingPlayConfig().operationArea;
    const Vec2 seen{way.x, std::clamp(way.y, -fullPull, fullPull)};
    stick->SetAnchoredPosition(seen / stick->FindCanvas()->Scale());
    const float power = std::abs(seen.y) / fullPull;
    if (auto* lane = RegularBowlingScene::Instance(); lane && lane->Balls().bowlingBall())
        ShowLine(*lane, seen, power);
    ShowPower(power);
    TellListener(listener.onDrag, Vec2{way.x / HandWidth(), std::abs(way.y) / AreaHeight()});
}

Vec2 BowlingOperationUI::PlaceAtBall(engine::Object& object) const {
    const auto ball = BallOnScreen(0);
    if (!ball) return StickCentre();
    object.SetPosition(object.rect->FindCanvas()->FromScreen(*ball));
    return *ball;
}

// From the ball to the stick, which is `fromCentre` pixels away from where it begins. Both are seen outside
// the gauge only, so that the ball stays free.
void BowlingOperationUI::ShowLine(RegularBowlingScene& lane, Vec2 fromCentre, float power) {
    // Canvas units: radii of the gauge around the ball and of the stick, and where the number stands beside
    // them.
    constexpr float kGauge = 150, kStick = 50, kBeside = 222;
    const GameConfiguration& config = Tuning();
    const auto& camera = lane.cameraController->Owner().Need<engine::Camera>();
    const engine::Canvas& canvas = *gauge->rect->FindCanvas();
    const Vec2 ball = PlaceAtBall(*gauge);
    number->SetAnchoredPosition({ball.x > StickCentre().x ? -kBeside : kBeside, 0});

    const Vec2 way = StickCentre() + fromCentre - ball;
    const float length = way.Length() / canvas.Scale();
    const float gap = length - kGauge - kStick; // what is left for the line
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
    const EquipItem* ball = Match().curChooseBall();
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
