#include "game/play/battle/BowlingOperationUI.h"

#include "engine/canvas/TouchTarget.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/UIManager.h"

namespace game {

using engine::Vec2;

namespace {

// What the way of a finger means. Lengths are canvas units.
constexpr float kTremor = 30;     // a resting hand moves no further
constexpr float kLeastSlide = 10; // a finger that goes down slides the ball no less
constexpr float kMostSunk = 160;  // a finger that slides far may sink so much
// So long a pull throws: usually, as a tap in passing, and when it comes back from further away than kFar.
constexpr float kLeastPull = 45, kLeastOfTap = 100, kLeastFromAfar = 140, kFar = 200;
// How far a way goes down for each unit to the side: less is a slide, more a pull.
constexpr float kFlat = 0.35f, kSteep = 0.7f;

// Calls a copy, since who listens may set up another listener meanwhile.
template <class F, class... A> void TellListener(F listens, A... heard) {
    if (listens) listens(heard...);
}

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
    ThrowStick::OnCreate();
}

void BowlingOperationUI::OnUpdate() {
    touch.Update();
    ThrowStick::OnUpdate();
}

// ---- for whoever listens

void BowlingOperationUI::SetupParameter(Listener newListener) {
    listener = std::move(newListener);
    mode = Mode::Throws;
}

void BowlingOperationUI::SetupOnTouch(std::function<void()> onTouch) {
    listener = {.onTouch = std::move(onTouch)};
    mode = Mode::OnlyTells;
}

void BowlingOperationUI::Disable() {
    enabled = false;
    // Others wait for the end of the touch, whose real end isn't told any more.
    if (use != Use::None) SignalMgr::Raise<EGameEvent::OnTouchEnd>();
    Hide();
}

void BowlingOperationUI::Hide() {
    use = Use::None;
    ThrowStick::Hide();
}

void BowlingOperationUI::SetTouchPos(Vec2 finger) {
    DrawTo(finger);
    if (mode == Mode::HoldsStick) return;
    const Vec2 way = finger - StickCentre();
    TellListener(listener.onDrag, Vec2{way.x / HandWidth(), std::abs(way.y) / AreaHeight()});
}

bool BowlingOperationUI::HasMoved() const { return WayOf(touch).Length() > Pixels(kTremor); }

// ---- the finger

void BowlingOperationUI::OnTouchStart(Touch& finger) {
    if (engine::CanvasInput::BeganOnInterface(finger.FingerID)) return;
    if (enabled) return Take(finger);
    early = finger.Time();
}

void BowlingOperationUI::Take(Touch& finger) {
    use = mode == Mode::OnlyTells ? Use::None : Use::Slides;
    dragStart = finger.startPos;
    dragTime = finger.Time();
    if (finger.startPos.y > BallTop())
        wish = Wish::Slide;
    else
        wish = ReachesBall(finger) && !isLesson ? Wish::Open : Wish::Pull;
    SignalMgr::Raise<EGameEvent::TriggerBattleChangeBtn>(false);
    TellListener(listener.onTouch);
    if (use != Use::None && BeginsPull(finger)) BeginPull(finger.Position());
}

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
    if (use == Use::Draws) return FollowPull(finger);
    FollowSlide(finger);
}

// The first `units` of its way show what a finger wants that came down on the ball or beside it.
void BowlingOperationUI::Decide(const Touch& finger, float units) {
    const Vec2 way = WayOf(finger);
    if (wish != Wish::Open || way.Length() < Pixels(units)) return;
    const bool isFlat = -way.y < std::abs(way.x) * kFlat && way.y < std::abs(way.x);
    wish = isFlat ? Wish::Slide : Wish::Pull;
    if (!isFlat) return;
    if (use == Use::Draws) use = Use::Slides;
    HideStick();
}

void BowlingOperationUI::FollowSlide(const Touch& finger) {
    if (TeachesToSlide() && !ReachesBall(finger)) return;
    const bool goesDown = GoesDown(finger); // this may become a pull, for which the ball waits where it lies
    const float slid = (goesDown ? dragStart : finger.Position()).x - finger.startPos.x;
    const bool isTremor = goesDown && std::abs(slid) < Pixels(kLeastSlide);
    TellListener(listener.onHorizonSlice, isTremor ? 0 : slid);
    if (BeginsPull(finger)) {
        if (sliceOnly) // outside lessons: in them, BeginsPull says no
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
    ShowStick();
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
    if (TeachesToSlide() || !IsInArea(finger.Position())) return false;
    if (wish != Wish::Slide) return true;
    const Vec2 way = WayOf(finger);
    return -way.y > std::clamp(std::abs(way.x) * kSteep, Pixels(kTremor), Pixels(kMostSunk));
}

bool BowlingOperationUI::GoesDown(const Touch& finger) const {
    const Vec2 way = WayOf(finger);
    return !TeachesToSlide() && IsInArea(finger.startPos) && -way.y > std::abs(way.x) * kSteep;
}

// A tap doesn't throw, nor a pull that has come back to where it began, or has gone up past the ball.
bool BowlingOperationUI::IsThrow(const Touch& finger) const {
    constexpr double kTapSeconds = 0.1;
    const auto ball = BallOnScreen(0);
    if (ball && finger.Position().y >= std::max(ball->y, dragStart.y)) return false;
    float least = kLeastPull;
    if (finger.Time() - dragTime < kTapSeconds) least = kLeastOfTap;
    if (furthest > Pixels(kFar)) least = kLeastFromAfar;
    return (finger.Position() - dragStart).Length() >= Pixels(least);
}

// A finger above this is above the ball, though it may touch its edge. Without a ball: the area's upper line.
float BowlingOperationUI::BallTop() const {
    constexpr float kEdge = 0.7f; // radii
    const auto top = BallOnScreen(kEdge);
    return top ? top->y : AreaHeight();
}

bool BowlingOperationUI::ReachesBall(const Touch& finger) const {
    const auto bottom = BallOnScreen(-1);
    return bottom && finger.startPos.y > bottom->y;
}

}
