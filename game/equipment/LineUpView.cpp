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

namespace {
constexpr float kSwapSeconds = 0.3f, kLifted = 1.08f;
}

void LineUpView::OnCreate() {
    menu->view->clicked.Connect(this, &LineUpView::OnView);
    menu->swap->clicked.Connect(this, &LineUpView::OnSwap);
    menu->lock->clicked.Connect(this, &LineUpView::OnLock);
    menu->fuse->clicked.Connect(this, &LineUpView::OnFuse);
}

// From now on they are moved by hand.
void LineUpView::FindSlots() {
    grid->rect->Rebuild();
    grid->Need<LayoutGroup>().SetEnabled(false);
    for (auto& slot : grid->Children()) {
        slots.push_back({*slot, slot->rect->AnchoredPosition()});
        auto& touches = slot->Need<TouchArea>();
        touches.dragged.Connect(this, std::function([this, object = slot.get()](const CanvasTouch& touch) {
                                    OnDrag(*object, touch);
                                }));
        touches.dragEnded.Connect(
            this, std::function([this, object = slot.get()](const CanvasTouch&) { OnDrop(*object); }));
    }
}

// ---- how it is shown

void LineUpView::RefreshView() {
    if (slots.empty()) FindSlots();
    order = Equipment().equipBallUuids();
    ShowSlots();
    SetMode(mode);
}

void LineUpView::OnDisable() {
    mode = Mode::Still;
    for (const Slot& slot : slots)
        if (slot.object) PutHome(slot); // whatever moves them ends here
}

void LineUpView::SetMode(Mode newMode) {
    const bool changes = std::exchange(mode, newMode) != newMode;
    if (changes) ShowSlots();
    Pick(changes || mode != Mode::Swap ? -1 : picked); // it may have ended with its page
    modePanel->SetActive(mode != Mode::Still);
    ApplyStyle(*modePanel, mode == Mode::Replace ? "line-up-replace" : "line-up-swap");
    Owner().rect->Rebuild(); // the list goes by its height
    for (const Slot& slot : slots) {
        slot.object->Need<Animator>().Play(mode == Mode::Replace ? "swing" : "still");
        slot.object->Need<TouchArea>().sideways = mode == Mode::Still; // the list scrolls
    }
    if (changes) modeChanged.Raise();
}

void LineUpView::Pick(int place) {
    if (picked >= 0) Card(picked).SetSelected(false);
    picked = place;
    if (picked >= 0) Card(picked).SetSelected(true);
}

EquipItemView& LineUpView::Card(int place) const {
    return *slots[std::size_t(place)].object->GetInChildren<EquipItemView>(true);
}

void LineUpView::ShowSlots() {
    for (int place = 0; place < int(slots.size()); place++) {
        const Slot& slot = slots[std::size_t(place)];
        const EquipItem* ball =
            std::size_t(place) < order.size() ? Equipment().GetEquipItem(order[std::size_t(place)]) : nullptr;
        slot.object->FindDeep("place")->GetInChildren<Text>()->SetText(std::to_string(place + 1));
        slot.object->SetActive(ball);
        if (!ball) continue;
        EquipItemView& card = Card(place);
        const bool isSame = card.equipItem && card.equipItem->uuid == ball->uuid;
        if (!isSame) PutHome(slot); // or it may be on its way there
        card.SetNewEquipItemInList(*ball);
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
    const Slot& slot = slots[std::size_t(place)];
    Tween::KillAll(*slot.object);
    slot.object->SetAsLastSibling(); // above those that it passes
    Tween::Anchored(*slot.object->rect, slot.home, kSwapSeconds).SetEase(Ease::OutCubic);
    Tween::Scale(*slot.object, Vec3::One(), kSwapSeconds);
    slot.object->FindDeep("place")->GetInChildren<Text>()->SetText(std::to_string(place + 1));
}

int LineUpView::PlaceOf(const Object& slot) const {
    return int(std::ranges::find(slots, &slot, [](const Slot& s) { return s.object.Get(); }) - slots.begin());
}

RectTransform* LineUpView::JumpTo(int ballId) {
    for (int place = 0; place < int(slots.size()); place++)
        if (const auto& ball = Card(place).equipItem; ball && ball->id == ballId)
            return slots[std::size_t(place)].object->rect;
    return nullptr;
}

// ---- changes, which count when the server has them

void LineUpView::Send(std::vector<std::string> balls) {
    Request([balls](auto reply) { return NetworkManager::EquipBall(balls, reply); },
            Guarded(this, &LineUpView::OnSent), {.answer = [this](EErrorCode) {
                RefreshView(); // to what counts
                return false;
            }});
}

void LineUpView::OnSent() {
    RefreshView();
    if (mode == Mode::Replace) OnDone();
    Module<BonusWheelDataKeeper>::Instance()->CheckSyncSkyFallPackage();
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
    // Nobody could tap a ball that this game doesn't know.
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

void LineUpView::OnClickAttribute() { UIManager::Instance().ShowBubblePopupWindow(*attrPopup); }

// ---- fingers

void LineUpView::OnTap(EquipItemBase& card) {
    const int place = PlaceOf(*card.Owner().Parent());
    if (std::size_t(place) >= order.size()) return;
    if (mode == Mode::Replace) {
        std::vector<std::string> balls = order;
        // One that is among them already changes places.
        std::ranges::replace(balls, incoming, balls[std::size_t(place)]);
        balls[std::size_t(place)] = incoming;
        return Send(std::move(balls));
    }
    if (mode == Mode::Still) return OpenMenu(place);
    if (picked < 0) {
        Pick(place);
        if (order[std::size_t(place)] == chosen) SignalMgr::Raise<EGameEvent::OnBallChangePos>(1);
    } else if (picked != place) {
        Swap(picked, place);
    }
}

void LineUpView::OnDrag(Object& slot, const CanvasTouch& touch) {
    if (mode == Mode::Replace) return;
    Tween::KillAll(slot);
    slot.SetAsLastSibling();
    slot.SetLocalScale(Vec3::One() * kLifted);
    slot.rect->SetAnchoredPosition(slot.rect->AnchoredPosition() + touch.moved);
}

int LineUpView::PlaceAt(Vec2 position) const {
    const auto nearest = std::ranges::min_element(
        slots, {}, [&](const Slot& slot) { return (slot.home - position).Length(); });
    return int(nearest - slots.begin());
}

void LineUpView::OnDrop(Object& slot) {
    if (mode == Mode::Replace) return;
    const int from = PlaceOf(slot), to = PlaceAt(slot.rect->AnchoredPosition());
    if (std::size_t(std::max(from, to)) >= order.size()) return SendHome(from);
    Swap(from, to); // with itself: back
}

// ---- the menu

const EquipItem* LineUpView::Chosen() const { return Equipment().GetEquipItem(chosen); }

// On the side where there is more room, and no higher or lower than all of them.
void LineUpView::PutBeside(const Object& slot) {
    constexpr float kGap = 12;
    Object& bubble = menu->Owner();
    const Object& page = *bubble.Parent();
    const Vec3 at = page.ToLocal(slot.Position()), middle = page.ToLocal(grid->Position());
    const Vec2 size = bubble.rect->Size();
    const float aside = (slot.rect->Size().x + size.x) / 2 + kGap;
    const float reach = (grid->rect->Size().y - size.y) / 2;
    bubble.SetLocalPosition({at.x > middle.x + 1 ? at.x - aside : at.x + aside,
                             std::clamp(at.y, middle.y - reach, middle.y + reach), 0});
}

void LineUpView::OpenMenu(int place) {
    chosen = order[std::size_t(place)];
    const EquipItem* ball = Chosen();
    if (!ball) return;
    Equipment().curSelectBallId = ball->id;
    const auto next = NextLevel(*ball);
    const bool rises = CanLevelUp(*ball) && Module<UserInfoKeeper>::Instance()->coin >= next->coin;
    menu->viewTxt->SetText(rises ? LocalizeKey::levelupEquipInfo() : LocalizeKey::lookEquipInfo());
    menu->lockTxt->SetKey(ball->locked ? "equip_unlock" : "equip_lock");
    UIManager::Instance().ShowBubblePopupWindow(*menu, [&] { PutBeside(*slots[std::size_t(place)].object); });
}

void LineUpView::OnView() {
    if (Chosen()) UIManager::Instance().ShowPopupWindow(EWindow::EquipBallPopup);
}

void LineUpView::OnSwap() {
    SetMode(Mode::Swap);
    SignalMgr::Raise<EGameEvent::OnBallChangePos>(0);
}

void LineUpView::OnLock() {
    const EquipItem* ball = Chosen();
    if (!ball) return;
    Request([uuid = chosen, lock = !ball->locked](
                auto reply) { return NetworkManager::LockEquipRequest(uuid, lock, reply); },
            Guarded(this, &LineUpView::OnLocked));
}

void LineUpView::OnLocked() {
    RefreshView();
    const EquipItem* ball = Chosen();
    UIManager::Instance().ShowTip(ball && ball->locked ? LocalizeKey::locked() : LocalizeKey::unlocked(),
                                  true);
}

void LineUpView::OnFuse() {
    if (const EquipItem* ball = Chosen())
        UIManager::Instance().ShowPopupWindow(EWindow::EquipLevelup, ShowOption::Data(*ball));
}

}
