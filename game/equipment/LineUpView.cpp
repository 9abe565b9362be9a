#include "game/equipment/LineUpView.h"

#include "engine/canvas/LayoutGroup.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/api/EquipmentRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/equipment/BallParts.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(LineUpMenu)
REGISTER_COMPONENT(LineUpView)

static void ShowNumber(const Object& slotObject, int place) {
    NeedInside<Text>(NeedDeep(slotObject, "place")).SetText(std::to_string(place + 1));
}

void LineUpView::OnCreate() {
    menu->swap->clicked.Connect(this, &LineUpView::OnSwap);
    menu->lock->clicked.Connect(this, &LineUpView::OnLock);
}

// The layout places the slots once. From then on, this view moves them.
void LineUpView::FindSlots() {
    grid->rect->Rebuild();
    grid->Need<LayoutGroup>().SetEnabled(false);
    for (auto& child : grid->Children()) {
        Object* object = child.get(); // stays as long as this view
        slots.push_back({*object, object->rect->AnchoredPosition()});
        auto& touches = object->Need<TouchArea>();
        touches.dragged.Connect(this, [this, object](const CanvasTouch& touch) { OnDrag(*object, touch); });
        touches.dragEnded.Connect(this, [this, object](const CanvasTouch&) { OnDrop(*object); });
    }
}

// ---- how it is shown

void LineUpView::RefreshView() {
    if (slots.empty()) FindSlots();
    order = Equipment().equipBallUuids();
    ShowSlots();
    ShowMode();
}

// The page that has it is refreshed when it is seen again. At the end of the whole window, the slots may have
// gone before.
void LineUpView::OnDisable() {
    mode = Mode::Still;
    picked = -1;
    for (const Slot& slot : slots)
        if (slot.object) PutHome(slot); // tweens stop with the page, and would leave them halfway
}

void LineUpView::SetMode(Mode newMode) {
    if (mode == newMode) return;
    mode = newMode;
    picked = -1;
    ShowSlots();
    ShowMode();
    modeChanged.Raise();
}

void LineUpView::ShowMode() {
    modePanel->SetActive(mode != Mode::Still);
    ApplyStyle(*modePanel, mode == Mode::Replace ? "line-up-replace" : "line-up-swap");
    Owner().rect->Rebuild(); // its height changes, and the list around it needs that now
    for (const Slot& slot : slots) {
        slot.object->Need<Animator>().Play(mode == Mode::Replace ? "swing" : "still");
        slot.object->Need<TouchArea>().sideways = mode == Mode::Still; // other drags scroll the list
    }
}

void LineUpView::Pick(int place) {
    if (picked >= 0) Card(picked).SetSelected(false);
    picked = place;
    if (picked >= 0) Card(picked).SetSelected(true);
}

EquipItemView& LineUpView::Card(int place) const {
    return NeedInside<EquipItemView>(*slots[std::size_t(place)].object, true);
}

void LineUpView::ShowSlots() {
    for (int place = 0; place < int(slots.size()); place++) {
        const Slot& slot = slots[std::size_t(place)];
        const EquipItem* ball =
            std::size_t(place) < order.size() ? Equipment().GetEquipItem(order[std::size_t(place)]) : nullptr;
        ShowNumber(*slot.object, place);
        slot.object->SetActive(ball);
        if (!ball) continue;
        EquipItemView& card = Card(place);
        const bool isSame = card.equipItem && card.equipItem->uuid == ball->uuid;
        if (!isSame) PutHome(slot); // the same ball may still be gliding there
        card.SetNewEquipItemInList(*ball);
        card.SetSelected(place == picked);
        card.SetUse(false);
        card.ShowType();
        if (mode == Mode::Swap) ApplyStyle(card.Owner(), "line-up-swapped");
        card.clickHandler = Guarded(this, &LineUpView::OnTap);
    }
}

void LineUpView::PutHome(const Slot& slot) {
    Tween::KillAll(*slot.object);
    slot.object->rect->SetAnchoredPosition(slot.home);
    slot.object->SetLocalScale(Vec3::One());
}

void LineUpView::SendHome(int place) {
    constexpr float kSwapSeconds = 0.3f;
    const Slot& slot = slots[std::size_t(place)];
    Tween::KillAll(*slot.object);
    slot.object->SetAsLastSibling(); // above those that it passes
    Tween::Anchored(*slot.object->rect, slot.home, kSwapSeconds).SetEase(Ease::OutCubic);
    Tween::Scale(*slot.object, Vec3::One(), kSwapSeconds);
    ShowNumber(*slot.object, place);
}

int LineUpView::PlaceOf(const Object& object) const {
    const auto slot = std::ranges::find(slots, &object, [](const Slot& each) { return each.object.Get(); });
    return int(slot - slots.begin());
}

int LineUpView::PlaceAt(Vec2 position) const {
    const auto nearest = std::ranges::min_element(
        slots, {}, [&](const Slot& slot) { return (slot.home - position).Length(); });
    return int(nearest - slots.begin());
}

RectTransform* LineUpView::JumpTo(int ballId) {
    for (int place = 0; place < int(slots.size()); place++) {
        const Object& object = *slots[std::size_t(place)].object;
        const auto& ball = Card(place).equipItem;
        if (object.IsActiveSelf() && ball && ball->id == ballId) return object.rect;
    }
    return nullptr;
}

// ---- changes: they are shown at once, and taken back if the server refuses

void LineUpView::Send(std::vector<std::string> balls) {
    Request([balls](auto reply) { return NetworkManager::EquipBall(balls, reply); },
            Guarded(this, &LineUpView::OnSent), {.answer = [this](EErrorCode) {
                RefreshView();
                return false; // the player is told as always
            }});
}

void LineUpView::OnSent() {
    RefreshView();
    if (mode == Mode::Replace) OnDone();
    Bonus().CheckSyncSkyFallPackage();
}

void LineUpView::Swap(int first, int second) {
    GuideManager::SetGuidePopToggle(false);
    Pick(-1);
    Slot &a = slots[std::size_t(first)], &b = slots[std::size_t(second)];
    std::swap(a.object, b.object);
    std::swap(order[std::size_t(first)], order[std::size_t(second)]);
    for (int place : {first, second}) SendHome(place);
    if (first != second) Send(order);
}

void LineUpView::Replace(const EquipItem& by) {
    // A ball that this version of the game doesn't know isn't shown, so nobody could choose it: it goes
    // first.
    const auto unknown =
        std::ranges::find_if(order, [](const std::string& ball) { return !Equipment().GetEquipItem(ball); });
    if (unknown != order.end() && !Equipment().IsItemEquiped(by.uuid)) {
        *unknown = by.uuid;
        return Send(order);
    }
    incoming = by.uuid;
    SetMode(Mode::Replace);
    changeBallItemView->SetNewEquipItemInList(by);
}

// If the ball is in the line-up already, it swaps places.
void LineUpView::PutIncomingAt(int place) {
    std::vector<std::string> balls = order;
    const std::string outgoing = balls[std::size_t(place)];
    std::ranges::replace(balls, incoming, outgoing);
    balls[std::size_t(place)] = incoming;
    Send(std::move(balls));
}

void LineUpView::OnClickAttribute() { UIManager::Instance().ShowBubblePopupWindow(*attrPopup); }

// ---- fingers

void LineUpView::OnTap(EquipItemBase& card) {
    const int place = PlaceOf(*card.Owner().Parent());
    if (std::size_t(place) >= order.size()) return;
    if (mode == Mode::Replace) return PutIncomingAt(place);
    if (mode == Mode::Still) return OpenMenu(place);
    if (picked < 0) {
        Pick(place);
        if (order[std::size_t(place)] == menu->ballUuid) SignalMgr::Raise<EGameEvent::OnBallChangePos>(1);
    } else if (picked != place) {
        Swap(picked, place);
    }
}

void LineUpView::OnDrag(Object& object, const CanvasTouch& touch) {
    constexpr float kLiftedScale = 1.08f;
    if (mode == Mode::Replace) return;
    Tween::KillAll(object);
    object.SetAsLastSibling(); // above the others
    object.SetLocalScale(Vec3::One() * kLiftedScale);
    object.rect->SetAnchoredPosition(object.rect->AnchoredPosition() + touch.moved);
}

void LineUpView::OnDrop(Object& object) {
    if (mode == Mode::Replace) return;
    const int from = PlaceOf(object), to = PlaceAt(object.rect->AnchoredPosition());
    const bool isEmptyPlace = std::size_t(std::max(from, to)) >= order.size();
    if (isEmptyPlace)
        SendHome(from);
    else
        Swap(from, to); // above its own place, it only glides back
}

// ---- the menu

const EquipItem* LineUpMenu::Ball() const { return Equipment().GetEquipItem(ballUuid); }

void LineUpMenu::SetBall(const EquipItem& ball) {
    ballUuid = ball.uuid;
    const auto next = NextLevel(ball);
    const bool rises = next && CanLevelUp(ball) && Player().coin >= next->coin;
    std::string view = LocalizeKey::lookEquipInfo();
    if (rises) view = LocalizeKey::levelupEquipInfo();
    viewTxt->SetText(view);
    lockTxt->SetKey(ball.locked ? "equip_unlock" : "equip_lock");
}

void LineUpMenu::OnView() {
    if (Ball()) UIManager::Instance().ShowPopupWindow(EWindow::EquipBallPopup);
}

void LineUpMenu::OnFuse() {
    if (const EquipItem* ball = Ball())
        UIManager::Instance().ShowPopupWindow(EWindow::EquipLevelup, ShowOption::Data(*ball));
}

// On the side where there is more room, and no higher or lower than the whole line-up.
void LineUpView::PutMenuBeside(const Object& object) {
    constexpr float kGap = 12;
    Object& bubble = menu->Owner();
    const Object& page = *bubble.Parent();
    const Vec3 at = page.ToLocal(object.Position()), middle = page.ToLocal(grid->Position());
    const Vec2 size = bubble.rect->Size();
    const float aside = (object.rect->Size().x + size.x) / 2 + kGap;
    const float reach = (grid->rect->Size().y - size.y) / 2;
    const bool isOnTheRight = at.x > middle.x + 1;
    const float x = isOnTheRight ? at.x - aside : at.x + aside;
    const float y = std::clamp(at.y, middle.y - reach, middle.y + reach);
    bubble.SetLocalPosition({x, y, 0});
}

void LineUpView::OpenMenu(int place) {
    const EquipItem* ball = Equipment().GetEquipItem(order[std::size_t(place)]);
    if (!ball) return;
    Equipment().curSelectBallId = ball->id; // the popup "view" shows this one
    menu->SetBall(*ball);
    UIManager::Instance().ShowBubblePopupWindow(
        *menu, [&] { PutMenuBeside(*slots[std::size_t(place)].object); }); // called before this returns
}

void LineUpView::OnSwap() {
    SetMode(Mode::Swap);
    SignalMgr::Raise<EGameEvent::OnBallChangePos>(0);
}

void LineUpView::OnLock() {
    const EquipItem* ball = menu->Ball();
    if (!ball) return;
    Request([uuid = ball->uuid, lock = !ball->locked](
                auto reply) { return NetworkManager::LockEquipRequest(uuid, lock, reply); },
            Guarded(this, &LineUpView::OnLocked));
}

void LineUpView::OnLocked() {
    RefreshView();
    const EquipItem* ball = menu->Ball();
    UIManager::Instance().ShowTip(ball && ball->locked ? LocalizeKey::locked() : LocalizeKey::unlocked(),
                                  true);
}

}
