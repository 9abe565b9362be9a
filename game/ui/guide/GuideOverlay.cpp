/*
 * Shows the guide over the windows: a dark mask with a hole around one control, and a bubble with
 * an arrow. Light and Say set what is meant, in target and speaksOf, and OnLateUpdate places
 * everything anew each frame, so both follow controls that move. Clicks arrive from the mask, the
 * bubble and CanvasInput, and one on the target ends the display. If the target stays out of reach
 * too long, GiveUp ends the guides that windows lead.
 */
#include "game/ui/guide/GuideOverlay.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Painter.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/Wording.h"
#include "game/ui/guide/SpeechPlace.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(GuideOverlay)

namespace {

Handle<GuideOverlay> current;

bool IsWithin(const Object& part, const Object& whole) {
    const Object* object = &part;
    while (object && object != &whole) object = object->Parent();
    return object;
}

// Borrows the graphics of the live control and has them draw once more at this object's place. It
// has no parts of its own, and draws nothing once the control is gone.
class ControlCopy final : public Graphic {
public:
    Handle<RectTransform> control;

    void Draw(Painter& painter) override {
        if (!control) return;
        const auto before = std::tuple(painter.origin, painter.right, painter.up);
        // With the control at (100, 50) and the copy at (130, 50) this is (30, 0), and a part at
        // (110, 60) is drawn at (140, 60).
        const Vec2 away = (Owner().Position() - control->Owner().Position()).XY();
        for (Graphic* part : control->Owner().AllInChildren<Graphic>(false)) {
            if (part->color.a <= 0) continue;
            const Matrix& place = part->Owner().WorldMatrix();
            painter.origin = place.Point({}).XY() + away;
            painter.right = place.Direction(Vec3::Right()).XY();
            painter.up = place.Direction(Vec3::Up()).XY();
            part->Draw(painter);
        }
        std::tie(painter.origin, painter.right, painter.up) = before;
    }
};
REGISTER_COMPONENT(ControlCopy)

void Put(const Object& part, const Rect& place) {
    // The centre becomes the position, so the part's pivot has to be in its middle: {10, 20, 100,
    // 40} is put at (60, 40).
    part.rect->SetSize(place.Size());
    part.rect->Owner().SetLocalPosition({place.Center().x, place.Center().y, 0});
}

}

GuideOverlay* GuideOverlay::Current() { return current.Get(); }

void GuideOverlay::OnCreate() {
    current = *this;
    masks->Need<TouchArea>().clicked.Connect(this, &GuideOverlay::OnClickMask);
    bubble->Need<TouchArea>().clicked.Connect(this, &GuideOverlay::OnClickWords);
    CanvasInput::clicking.Connect(this, &GuideOverlay::OnClicking);
}

void GuideOverlay::OnDestroy() {
    current.Reset(); // first: its parts have gone before it
    // Current() is already null here, so the hiding at the end of Reset reaches no overlay.
    GuideManager::Reset();
}

// ---- what it is asked for

void GuideOverlay::Light(RectTransform& newTarget, bool transparent) {
    target = newTarget;
    isTransparent = transparent;
    isLighting = true;
    // The hole closes in anew from 0, and isWindowThere holds everything back until the front
    // window takes touches.
    secondsLit = secondsOutOfReach = 0;
    isWindowThere = false;
    centre->touchable = false;
    OnLateUpdate(); // or it would be seen in the old place for a frame
}

void GuideOverlay::Say(EFrameType type, RectTransform& pointedAt, std::function<std::string()> text) {
    frame = type;
    speaksOf = pointedAt;
    Wording::Say(*words, std::move(text));
    isTextNew = true;
    OnLateUpdate();
}

Object& GuideOverlay::Copy(RectTransform& control) {
    Object& copy = Object::Create(control.Owner().name, &Owner());
    RectTransform& rect = RectTransform::Of(copy);
    rect.SetPivot(control.Pivot());
    rect.SetSize(control.Size());
    copy.SetPosition(control.Owner().Position());
    auto& drawing = copy.Add<ControlCopy>();
    drawing.control = control;
    drawing.touchable = false;
    return copy;
}

void GuideOverlay::End() {
    isLighting = false;
    target.Reset();
    speaksOf.Reset();
    isWindowThere = false;
    masks->SetActive(false);
    bubble->SetActive(false);
}

void GuideOverlay::Hide() {
    // What lies under a popup is kept, so that it can be seen again once the popup has gone.
    const auto& shown = target ? target : speaksOf;
    const bool isCovered = shown && UIManager::Instance().currentPopupWindowCount() > 0 && !IsInFront(*shown);
    if (!isCovered) End();
}

// ---- touches

void GuideOverlay::OnClickMask(const CanvasTouch&) { SignalMgr::Raise<EGameEvent::OnClickGuideMask>(); }

// Words lead nowhere: whoever taps them is shown what they are about.
void GuideOverlay::OnClickWords(const CanvasTouch&) {
    // Without a spotlight a tap closes the bubble. With one, the hole closes in again, and the
    // dark comes even if the spotlight was transparent.
    if (!isLighting) return End();
    secondsLit = 0;
    isTransparent = false;
}

// The player does what the guide asks for. It ends before the control acts, which may begin the next.
void GuideOverlay::OnClicking(const TouchTarget& clicked) {
    if (target && IsWithin(clicked.Owner(), target->Owner())) End();
}

// False lets the time in OnLateUpdate run on. True also covers cases in which waiting will do,
// such as a popup in front of the target's window.
bool GuideOverlay::IsInReach() const {
    if (!target) return false;
    const WindowBase* front = UIManager::Instance().Front();
    if (!front || !front->IsInteractable() || !IsInFront(*target)) return true; // may be, once that has gone
    if (!target->Owner().IsActive()) return false;
    const Canvas& canvas = Canvas::Main();
    const std::array<Vec3, 4> corners = target->WorldCorners();
    // Fifteen places are tried, and one is enough. With corners[0] at (0, 0), corners[3] at (200,
    // 0) and corners[1] at (0, 100), x 0.3 and y 0.8 give (60, 80).
    for (float x : {0.5f, 0.3f, 0.7f, 0.1f, 0.9f}) // places on it, from its middle on
        for (float y : {0.5f, 0.2f, 0.8f}) {
            const Vec3 place = corners[0] + (corners[3] - corners[0]) * x + (corners[1] - corners[0]) * y;
            const bool isOnScreen = Owner().rect->Contains(place);
            if (!isOnScreen) continue;
            const Vec2 pixels = canvas.ToScreen(place);
            const TouchTarget* touched = CanvasInput::TargetAt(pixels);
            if (touched && IsWithin(touched->Owner(), target->Owner())) return true;
            // What lies above the guide goes by itself.
            const Object* hit = CanvasInput::ObjectAt(pixels);
            if (hit && !IsWithin(*hit, front->Owner()) && !IsWithin(*hit, Owner())) return true;
        }
    return false;
}

// The player goes on alone.
void GuideOverlay::GiveUp() {
    using Guides = GuideManager;
    // The flags are still set while this is raised, so listeners can tell which guide is under
    // way.
    SignalMgr::Raise<EGameEvent::OnClickGuideMask>(); // windows end theirs
    if (Guides::guidingTutorial) Guides::FinishGuidePVP();
    Guides::guidingEquip = Guides::guidingOpenCard = Guides::guidingChest = Guides::guidingEquipPin = false;
    End();
}

// ---- every frame

void GuideOverlay::OnLateUpdate() {
    constexpr float kPatience = 1.5f; // seconds without a way to touch the target
    const WindowBase* front = UIManager::Instance().Front();
    // Once true, this stays so until Light or End, even if another window comes to the front.
    if (!isWindowThere) isWindowThere = front && front->IsInteractable();
    CanvasGroup::Of(*bubble).alpha = isWindowThere ? 1.f : 0.f; // what it speaks of still moves
    if (!isWindowThere) {
        CanvasGroup::Of(*masks).alpha = 0;
        masks->SetActive(false);
        return bubble->SetActive(bool(speaksOf));
    }
    const float passed = Clock::FrameDelta();
    secondsLit += passed;
    // One frame within reach sets the count back to 0, so the 1.5 seconds have to pass without a
    // break.
    secondsOutOfReach = isLighting && !IsInReach() ? secondsOutOfReach + passed : 0;
    if (secondsOutOfReach > kPatience) return GiveUp();
    ShowSpotlight();
    ShowBubble();
}

bool GuideOverlay::IsInFront(const RectTransform& shown) const {
    const WindowBase* front = UIManager::Instance().Front();
    return front && IsWithin(shown.Owner(), front->Owner());
}

Rect GuideOverlay::PlaceOf(const RectTransform& shown) const {
    const std::array<Vec3, 4> corners = shown.WorldCorners();
    const Vec3 from = Owner().ToLocal(corners[0]), to = Owner().ToLocal(corners[2]);
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

// ---- the spotlight

// It closes in on its target while everything else gets dark.
void GuideOverlay::ShowSpotlight() {
    constexpr float kSeconds = 0.25f, kWideOpen = 500; // canvas units around the target
    const bool isLit = target && target->Owner().IsActive() && IsInFront(*target);
    masks->SetActive(isLit);
    float& darkness = CanvasGroup::Of(*masks).alpha;
    const bool isDark = isLit && !isTransparent;
    // The dark takes a quarter of a second: a frame of 0.05 seconds adds 0.2. A transparent
    // spotlight keeps the masks active with alpha 0.
    darkness = isDark ? std::min(darkness + Clock::FrameDelta() / kSeconds, 1.f) : 0;
    if (!isLit) return;
    // This is 500 at first, 250 after 0.125 seconds, and 0 from 0.25 seconds on. Halfway, a target
    // of 100 by 40 has a hole of 600 by 540.
    const float open = kWideOpen * (1 - Clamp01(secondsLit / kSeconds));
    const Rect hole = PlaceOf(*target);
    Surround({hole.x - open, hole.y - open, hole.width + 2 * open, hole.height + 2 * open});
}

// The first four children of `masks` lie around the hole: below, left, above and right of it.
void GuideOverlay::Surround(const Rect& hole) {
    const Rect all = Owner().rect->LocalRect();
    // A hole that reaches past the edge is cut off there, or the strip on that side would get a
    // negative size.
    const Vec2 from{std::max(hole.x, all.x), std::max(hole.y, all.y)};
    const Vec2 to{std::min(hole.Max().x, all.Max().x), std::min(hole.Max().y, all.Max().y)};
    // The strips turn around the hole like a pinwheel, so none overlap and no spot is darkened
    // twice. For a screen {-400, -300, 800, 600} and a hole {0, 0, 100, 50} they are {-400, -300,
    // 500, 300}, {-400, 0, 400, 300}, {0, 50, 400, 250} and {100, -300, 300, 350}.
    const Rect around[] = {{all.x, all.y, to.x - all.x, from.y - all.y},
                           {all.x, from.y, from.x - all.x, all.Max().y - from.y},
                           {from.x, to.y, all.Max().x - from.x, all.Max().y - to.y},
                           {to.x, all.y, all.Max().x - to.x, to.y - all.y}};
    for (std::size_t i = 0; i < std::size(around); i++) Put(*masks->Children().at(i), around[i]);
    const Rect seen{from.x, from.y, to.x - from.x, to.y - from.y};
    Put(centre->Owner(), seen);
    Put(*look, seen);
}

// ---- the bubble

void GuideOverlay::ShowBubble() {
    const bool speaks = speaksOf && speaksOf->Owner().IsActive() && IsInFront(*speaksOf);
    bubble->SetActive(speaks);
    if (!speaks) return;
    // The size read below has to belong to the new text. The flag waits until the bubble may be
    // seen, so a text set earlier is measured then.
    if (isTextNew) speech->rect->Rebuild();
    isTextNew = false;

    const Rect control = PlaceOf(*speaksOf);
    const Vec2 size{speech->rect->Size().x, words->Owner().Parent()->rect->Size().y}; // with the text's frame
    // Up asks for a place below the control, the other frames for one above. The arrow follows the
    // answer in isAbove, not the request.
    const SpeechPlace place = PlaceSpeech({.control = control,
                                           .screen = Owner().rect->LocalRect(),
                                           .size = size,
                                           .prices = Prices(),
                                           .isAboveAsked = frame != EFrameType::Up});
    PlaceArrow(control, place.isAbove);
    speech->rect->SetSize(size);
    speech->SetLocalPosition({place.x, place.foot + size.y / 2, 0});
    NeedChild(*speech, "mascot").rect->SetAnchoredPosition({place.hostX, kHostSinks});
}

std::vector<Rect> GuideOverlay::Prices() const {
    std::vector<Rect> prices;
    // Front() can't be null here: ShowBubble has already found speaksOf in the front window.
    const Object &window = UIManager::Instance().Front()->Owner(), &meant = speaksOf->Owner();
    for (const auto* price : window.AllInChildren<DeliberateClick>(false)) {
        const Object& control = price->Owner();
        // Checked both ways, as what the bubble speaks of may lie inside the button or around it.
        const bool isMeant = IsWithin(control, meant) || IsWithin(meant, control);
        if (price->isNeeded && !isMeant) prices.push_back(PlaceOf(*control.rect));
    }
    return prices;
}

// It bobs, to catch the eye.
void GuideOverlay::PlaceArrow(const Rect& control, bool isAbove) {
    constexpr float kWay = 16, kSpeed = 5;
    const float side = isAbove ? 1.f : -1.f, edge = isAbove ? control.Max().y : control.y;
    // Swings between 0 and 16 about every 1.26 seconds. It is added away from the control, so the
    // arrow doesn't bob into it.
    const float bob = kWay * (0.5f + 0.5f * std::sin(secondsLit * kSpeed));
    const float x = control.Center().x;
    arrow->SetLocalPosition({x, edge + side * (kArrowRoom / 2 + bob), 0});
    arrow->SetLocalRotation(Quat::Euler({0, 0, isAbove ? 0.f : 180.f}));
}

}
