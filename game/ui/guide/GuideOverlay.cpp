#include "game/ui/guide/GuideOverlay.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Clicks.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Painter.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/Wording.h"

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

// Draws all that a control shows.
class ControlCopy final : public Graphic {
public:
    Handle<RectTransform> control;

    void Draw(Painter& painter) override {
        if (!control) return;
        const auto before = std::tuple(painter.origin, painter.right, painter.up);
        const Vec2 away = (Owner().Position() - control->Owner().Position()).XY();
        for (Graphic* part : control->Owner().AllInChildren<Graphic>(false)) {
            if (part->color.a <= 0) continue;
            const Matrix& place = part->Owner().WorldMatrix();
            painter.origin = Vec2{place.m[12], place.m[13]} + away;
            painter.right = {place.m[0], place.m[1]};
            painter.up = {place.m[4], place.m[5]};
            part->Draw(painter);
        }
        std::tie(painter.origin, painter.right, painter.up) = before;
    }
};
REGISTER_COMPONENT(ControlCopy)

void Put(const Object& part, const Rect& place) {
    part.rect->SetSize(place.Size());
    part.rect->Owner().SetLocalPosition({place.x + place.width / 2, place.y + place.height / 2, 0});
}

// How far these parts move on, up or down, until they hide no price.
float WayPast(const std::vector<Rect>& prices, const std::vector<Rect>& parts, float side) {
    constexpr float kBeside = 8;
    const auto next = [&](float way) {
        for (const Rect& part : parts)
            for (const Rect& price : prices) {
                const float from = part.y + way, to = from + part.height;
                if (part.x >= price.x + price.width || price.x >= part.x + part.width) continue;
                if (from >= price.y + price.height || price.y >= to) continue;
                return way + (side > 0 ? price.y + price.height + kBeside - from : price.y - kBeside - to);
            }
        return way;
    };
    float way = 0;
    while (next(way) != way) way = next(way);
    return way;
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
    current.Reset(); // its parts have gone before it
    GuideManager::Reset();
}

void GuideOverlay::OnClickMask(const CanvasTouch&) { SignalMgr::Raise<EGameEvent::OnClickGuideMask>(); }

// Words lead nowhere: whoever taps them is shown what they are about.
void GuideOverlay::OnClickWords(const CanvasTouch&) {
    if (!isLighting) return End();
    lit = 0;
    isTransparent = false;
}

// What the player was asked for is done. Before the control acts, which may bring the next step.
void GuideOverlay::OnClicking(const TouchTarget& clicked) {
    if (target && IsWithin(clicked.Owner(), target->Owner())) End();
}

void GuideOverlay::Light(RectTransform& newTarget, bool transparent) {
    target = newTarget;
    isTransparent = transparent;
    isLighting = true;
    lit = outOfReach = 0;
    hasCome = false;
    centre->touchable = false;
    OnLateUpdate();
}

Object& GuideOverlay::Copy(RectTransform& control) {
    Object& copy = Object::Create(control.Owner().name, &Owner());
    RectTransform& rect = RectTransform::Of(copy);
    rect.SetPivot(control.Pivot());
    rect.SetSize(control.Size());
    copy.SetPosition(control.Owner().Position());
    auto& look = copy.Add<ControlCopy>();
    look.control = control;
    look.touchable = false;
    return copy;
}

void GuideOverlay::End() {
    isLighting = false;
    target.Reset();
    speaksOf.Reset();
    hasCome = false;
    masks->SetActive(false);
    bubble->SetActive(false);
}

// The player goes on alone.
void GuideOverlay::GiveUp() {
    using Guides = GuideManager;
    SignalMgr::Raise<EGameEvent::OnClickGuideMask>(); // ends those that may be left
    if (Guides::guidingTutorial) Guides::FinishGuidePVP();
    Guides::guidingEquip = Guides::guidingOpenCard = Guides::guidingChest = Guides::guidingEquipPin = false;
    End();
}

void GuideOverlay::Hide() {
    const auto& shown = target ? target : speaksOf;
    if (shown && UIManager::Instance().currentPopupWindowCount() > 0 && !IsInFront(*shown)) return;
    End();
}

void GuideOverlay::Say(EFrameType type, RectTransform& pointedAt, std::function<std::string()> text) {
    frame = type;
    speaksOf = pointedAt;
    Wording::Say(*words, std::move(text));
    isNew = true;
    OnLateUpdate();
}

// ---- every frame

void GuideOverlay::OnLateUpdate() {
    constexpr float kClosing = 0.25f, kAround = 500, kPatience = 1.5f;
    if (!hasCome) hasCome = UIManager::Instance().Front() && UIManager::Instance().Front()->IsInteractable();
    CanvasGroup::Of(*bubble).alpha = hasCome ? 1.f : 0.f; // what it speaks of still moves
    float& dark = CanvasGroup::Of(*masks).alpha;
    if (!hasCome) {
        dark = 0;
        masks->SetActive(false);
        return bubble->SetActive(bool(speaksOf));
    }
    lit += Clock::FrameDelta();
    outOfReach = isLighting && !IsInReach() ? outOfReach + Clock::FrameDelta() : 0;
    if (outOfReach > kPatience) return GiveUp();
    const bool isLit = target && target->Owner().IsActive() && IsInFront(*target);
    masks->SetActive(isLit);
    dark = isLit && !isTransparent ? std::min(dark + Clock::FrameDelta() / kClosing, 1.f) : 0;
    if (isLit) {
        const float open = kAround * (1 - Clamp01(lit / kClosing));
        Rect hole = Place(*target);
        hole = {hole.x - open, hole.y - open, hole.width + 2 * open, hole.height + 2 * open};
        Surround(hole);
    }
    const bool speaks = speaksOf && speaksOf->Owner().IsActive() && IsInFront(*speaksOf);
    bubble->SetActive(speaks);
    if (speaks) PlaceBubble(Place(*speaksOf));
}

bool GuideOverlay::IsInReach() const {
    if (!target) return false;
    const WindowBase* front = UIManager::Instance().Front();
    if (!front || !front->IsInteractable() || !IsInFront(*target)) return true; // may be, once that has gone
    if (!target->Owner().IsActive()) return false;
    const Canvas& canvas = Canvas::Main();
    const std::array<Vec3, 4> corners = target->WorldCorners();
    for (float x : {0.5f, 0.3f, 0.7f, 0.1f, 0.9f})
        for (float y : {0.5f, 0.2f, 0.8f}) {
            const Vec3 place = corners[0] + (corners[3] - corners[0]) * x + (corners[1] - corners[0]) * y;
            if (!Owner().rect->Contains(place)) continue; // beyond the screen
            const Vec2 pixels = canvas.ToScreen(place);
            const TouchTarget* touched = CanvasInput::TargetAt(pixels);
            if (touched && IsWithin(touched->Owner(), target->Owner())) return true;
            // What lies above the guide goes by itself.
            const Object* hit = CanvasInput::ObjectAt(pixels);
            if (hit && !IsWithin(*hit, front->Owner()) && !IsWithin(*hit, Owner())) return true;
        }
    return false;
}

bool GuideOverlay::IsInFront(const RectTransform& shown) const {
    const WindowBase* front = UIManager::Instance().Front();
    return front && IsWithin(shown.Owner(), front->Owner());
}

Rect GuideOverlay::Place(const RectTransform& shown) const {
    const std::array<Vec3, 4> corners = shown.WorldCorners();
    const Vec3 from = Owner().ToLocal(corners[0]), to = Owner().ToLocal(corners[2]);
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

void GuideOverlay::Surround(const Rect& hole) {
    const Rect all = Owner().rect->LocalRect();
    const Vec2 from{std::max(hole.x, all.x), std::max(hole.y, all.y)};
    const Vec2 to{std::min(hole.x + hole.width, all.x + all.width),
                  std::min(hole.y + hole.height, all.y + all.height)};
    const auto& parts = masks->Children();
    Put(*parts[0], {all.x, all.y, to.x - all.x, from.y - all.y});
    Put(*parts[1], {all.x, from.y, from.x - all.x, all.y + all.height - from.y});
    Put(*parts[2], {from.x, to.y, all.x + all.width - from.x, all.y + all.height - to.y});
    Put(*parts[3], {to.x, all.y, all.x + all.width - to.x, to.y - all.y});
    const Rect seen{from.x, from.y, to.x - from.x, to.y - from.y};
    Put(centre->Owner(), seen);
    Put(*look, seen);
}

std::vector<Rect> GuideOverlay::Prices() const {
    std::vector<Rect> prices;
    const Object &window = UIManager::Instance().Front()->Owner(), &meant = speaksOf->Owner();
    for (const auto* price : window.AllInChildren<DeliberateClick>(false)) {
        const Object& control = price->Owner();
        if (price->isNeeded && !IsWithin(control, meant) && !IsWithin(meant, control))
            prices.push_back(Place(*control.rect));
    }
    return prices;
}

// Above or below as the step says, unless only the other side has room. The arrow stays under the speech,
// which moves on where it would hide a price.
void GuideOverlay::PlaceBubble(const Rect& shown) {
    constexpr float kArrow = 110, kWay = 16, kSpeed = 5, kGap = 40, kHost = 260, kBehind = -10;
    constexpr float kArrowWidth = 130, kHostWidth = 160;
    const Rect all = Owner().rect->LocalRect();
    if (std::exchange(isNew, false)) speech->rect->Rebuild();
    const float height = speech->Children()[1]->rect->Size().y, needed = height + kArrow * 2;
    const float above = all.y + all.height - (shown.y + shown.height) - kHost, below = shown.y - all.y;
    const bool asked = frame != EFrameType::Up; // below, the host stands beside the arrow
    const bool isWanted = (asked ? above : below) < needed ? above > below : asked;

    const float x = shown.x + shown.width / 2, width = speech->rect->Size().x;
    const float over = std::abs(x) - width / 2, room = (all.width - width) / 2;
    const float speechX = over > 0 ? std::copysign(std::min(over + kGap, room), x) : 0;
    const float hostX = std::copysign(width / 4, speechX - x);

    const std::vector<Rect> prices = Prices();
    const auto footOn = [&](bool up) {
        return up ? shown.y + shown.height + kArrow * 2 : shown.y - kArrow * 2 - height;
    };
    const auto findFoot = [&](bool up) -> std::optional<float> {
        const float foot = footOn(up), side = up ? 1.f : -1.f;
        const Rect pointer{x - kArrowWidth / 2, up ? foot - kArrow * 2 : foot + height, kArrowWidth,
                           kArrow * 2};
        const Rect said{speechX - width / 2, foot, width, height};
        const Rect host{speechX + hostX - kHostWidth / 2, foot + height, kHostWidth, kHost + kBehind};
        const float way = WayPast(prices, {said, host}, side), top = foot + way + height + kHost + kBehind;
        const bool isSeen = foot + way >= all.y && top <= all.y + all.height;
        const bool isAsUsual = up == isWanted && way == 0;
        if (WayPast(prices, {pointer}, side) != 0 || !(isSeen || isAsUsual)) return {};
        return foot + way;
    };
    const std::optional<float> wanted = findFoot(isWanted), other = findFoot(!isWanted);
    const bool isAbove = (wanted || !other) == isWanted;
    const float foot = wanted ? *wanted : other ? *other : footOn(isWanted);

    const float side = isAbove ? 1.f : -1.f, edge = isAbove ? shown.y + shown.height : shown.y;
    const float bob = kWay * (0.5f + 0.5f * std::sin(lit * kSpeed));
    arrow->SetLocalPosition({x, edge + side * (kArrow + bob), 0});
    arrow->SetLocalRotation(Quat::Euler({0, 0, isAbove ? 0.f : 180.f}));
    speech->rect->SetSize({width, height});
    speech->SetLocalPosition({speechX, foot + height / 2, 0});
    speech->Find("mascot")->rect->SetAnchoredPosition({hostX, kBehind});
}

}
