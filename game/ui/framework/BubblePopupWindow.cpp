#include "game/ui/framework/BubblePopupWindow.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/platform/Input.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(BubblePopupWindow)
REGISTER_COMPONENT(MenuBubble)
REGISTER_COMPONENT(BubbleLayer)

static constexpr float kBubbleSeconds = 0.2f; // to open or close

void BubblePopupWindow::Show() {
    Object& object = Owner();
    CanvasGroup& group = CanvasGroup::Of(object);
    Tween::KillAll(object);
    object.SetActive(true);
    object.SetLocalScale({});
    group.alpha = 0;
    group.interactable = true;
    Tween::Scale(object, {1, 1, 1}, kBubbleSeconds).SetEase(Ease::OutBack);
    Tween::Fade(group, 1, kBubbleSeconds).OnComplete(Guarded(this, [this] { showing = true; }));
    AudioManager::Instance().PlayEffect(AudioEnum::bubbleTip);
    OnShow.Raise();
}

void BubblePopupWindow::Close(std::function<void()> closeFinish) {
    Object& object = Owner();
    CanvasGroup& group = CanvasGroup::Of(object);
    showing = false;
    group.interactable = false;
    Tween::KillAll(object);
    Tween::Scale(object, {}, kBubbleSeconds);
    Tween::Fade(group, 0, kBubbleSeconds).OnComplete(Guarded(this, [this, closeFinish] {
        Owner().SetActive(false);
        if (closeFinish) closeFinish();
    }));
    OnClose.Raise();
}

void BubblePopupWindow::GoHome() {
    Owner().SetParent(home.Get(), false);
    Owner().rect->SetAnchoredPosition(placeAtHome.XY());
}

// ---- the layer

void BubbleLayer::Show(BubblePopupWindow& bubble, const std::function<void()>& place) {
    const bool wasOpen = current.Get() == &bubble;
    Close();
    if (wasOpen && bubble.TogglesOff()) return;
    Object& object = bubble.Owner();
    const bool isStillClosing = object.Parent() == &Owner();
    if (isStillClosing && bubble.home) bubble.GoHome();
    if (place) place();
    if (object.Parent() != &Owner()) {
        bubble.home = object.Parent();
        const Vec2 anchored = RectTransform::Of(object).AnchoredPosition();
        bubble.placeAtHome = {anchored.x, anchored.y, object.LocalPosition().z};
    }
    current = bubble;
    object.SetActive(true);
    object.SetParent(&Owner());
    bubble.Show();
}

void BubbleLayer::Close() {
    keepsOpen = false;
    const Handle<BubblePopupWindow> bubble = current;
    current.Reset();
    if (!bubble) return;
    bubble->Close([bubble] { // called while it exists
        if (bubble->home)
            bubble->GoHome();
        else // its window has gone
            Destroy(bubble->Owner());
    });
}

void BubbleLayer::OnLateUpdate() {
    const bool isWindowSeen = current && current->home && current->home->IsActive();
    if (current && !isWindowSeen) Close();
    if (current) CloseAfterTouch();
    if (current) FollowControl(); // one that closes stays where it stands, though its control may have moved
}

void BubbleLayer::CloseAfterTouch() {
    if (std::ranges::none_of(Input::Touches(), &Touch::IsOver)) return;
    const bool mayClose = !keepsOpen && current->showing;
    keepsOpen = false;
    if (mayClose) Close();
}

namespace {

// Where its anchors would put the bubble in its home, in the world.
Vec3 WorldPlaceAtHome(const Object& home, const RectTransform& bubble, const Vec3& anchored) {
    const Rect outer = home.rect ? home.rect->LocalRect() : Rect{};
    const Vec2 low = bubble.AnchorMin(), high = bubble.AnchorMax();
    const Vec2 anchor = outer.Min() + (low + (high - low) * bubble.Pivot()) * outer.Size();
    return home.ToWorld(anchored + Vec3{anchor.x, anchor.y, 0});
}

// The nearest place for something that reaches from `low` to `high` around it. If there isn't enough room,
// its lower end is on the screen.
float FitBetween(float place, float low, float high, float screenLow, float screenHigh) {
    constexpr float kMargin = 12;
    return std::max(std::min(place, screenHigh - kMargin - high), screenLow + kMargin - low);
}

}

// Keeps the bubble beside its control, as far as the screen reaches: the control may move with the window's
// size, and the bubble's size follows its text.
void BubbleLayer::FollowControl() const {
    Object& bubble = current->Owner();
    const Rect screen = Owner().rect->LocalRect(), own = bubble.rect->LocalRect();
    const Vec3 place = Owner().ToLocal(WorldPlaceAtHome(*current->home, *bubble.rect, current->placeAtHome));
    const Vec3 fitting{FitBetween(place.x, own.x, own.Max().x, screen.x, screen.Max().x),
                       FitBetween(place.y, own.y, own.Max().y, screen.y, screen.Max().y), place.z};
    if (fitting != bubble.LocalPosition()) bubble.SetLocalPosition(fitting);
}

}
