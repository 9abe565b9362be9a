#include "game/ui/framework/BubblePopupWindow.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/platform/Input.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(BubblePopupWindow)
REGISTER_COMPONENT(MenuBubble)

namespace {
constexpr float kSeconds = 0.2f;

// Where its anchors put it in its home, though it lies elsewhere.
Vec3 PlaceAtHome(const Object& home, const RectTransform& bubble, const Vec3& anchored) {
    const Rect outer = home.rect ? home.rect->LocalRect() : Rect{};
    const Vec2 low = bubble.AnchorMin(), high = bubble.AnchorMax();
    const Vec2 anchor = outer.Min() + (low + (high - low) * bubble.Pivot()) * outer.Size();
    return home.ToWorld(anchored + Vec3{anchor.x, anchor.y, 0});
}
}

void BubblePopupWindow::Show() {
    Object& object = Owner();
    CanvasGroup& group = CanvasGroup::Of(object);
    Tween::KillAll(object);
    object.SetActive(true);
    object.SetLocalScale({});
    group.alpha = 0;
    group.interactable = true;
    Tween::Scale(object, {1, 1, 1}, kSeconds).SetEase(Ease::OutBack);
    Tween::Number(group, 0, 1, kSeconds, [&group](float alpha) {
        group.alpha = alpha;
    }).OnComplete(Guarded(this, [this] { showing = true; }));
    AudioManager::Instance().PlayEffect(AudioEnum::bubbleTip);
    OnShow.Raise();
}

void BubblePopupWindow::Close(std::function<void()> closeFinish) {
    Object& object = Owner();
    CanvasGroup& group = CanvasGroup::Of(object);
    showing = false;
    group.interactable = false;
    Tween::KillAll(object);
    Tween::Scale(object, {}, kSeconds);
    Tween::Number(group, group.alpha, 0, kSeconds, [&group](float alpha) {
        group.alpha = alpha;
    }).OnComplete(Guarded(this, [this, closeFinish] {
        Owner().SetActive(false);
        if (closeFinish) closeFinish();
    }));
    OnClose.Raise();
}

void BubblePopupWindow::GoHome() {
    Owner().SetParent(home.Get(), false);
    Owner().rect->SetAnchoredPosition(place.XY());
}

REGISTER_COMPONENT(BubbleLayer)

void BubbleLayer::Show(BubblePopupWindow& bubble, const std::function<void()>& place) {
    bool again = current.Get() == &bubble;
    Close();
    if (again && bubble.TogglesOff()) return;
    Object& object = bubble.Owner();
    if (object.Parent() == &Owner() && bubble.home) bubble.GoHome(); // it is still beside something else
    if (place) place();
    if (object.Parent() != &Owner()) {
        bubble.home = object.Parent();
        const Vec2 anchored = RectTransform::Of(object).AnchoredPosition();
        bubble.place = {anchored.x, anchored.y, object.LocalPosition().z};
    }
    current = bubble;
    object.SetActive(true);
    object.SetParent(&Owner());
    bubble.Show();
}

void BubbleLayer::Close() {
    keepsOpen = false;
    Handle<BubblePopupWindow> bubble = std::exchange(current, {});
    if (!bubble) return;
    bubble->Close([bubble] {
        if (!bubble->home) return Destroy(bubble->Owner());
        bubble->GoHome();
    });
}

// Beside its control, also when the window's size has changed. Its own may follow its text only now.
void BubbleLayer::KeepOnScreen() const {
    constexpr float kMargin = 12;
    Object& bubble = current->Owner();
    const Rect screen = Owner().rect->LocalRect(), own = bubble.rect->LocalRect();
    const Vec3 at = Owner().ToLocal(PlaceAtHome(*current->home, *bubble.rect, current->place));
    const auto fit = [](float place, float low, float high, float from, float to) {
        return std::max(std::min(place, to - kMargin - high), from + kMargin - low);
    };
    const Vec3 free{fit(at.x, own.x, own.Max().x, screen.x, screen.Max().x),
                    fit(at.y, own.y, own.Max().y, screen.y, screen.Max().y), at.z};
    if (free != bubble.LocalPosition()) bubble.SetLocalPosition(free);
}

void BubbleLayer::OnLateUpdate() {
    if (current && (!current->home || !current->home->IsActive())) Close(); // its window has gone
    if (!current) return;
    for (const Touch& touch : Input::Touches()) {
        if (touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled) continue;
        if (!std::exchange(keepsOpen, false) && current->showing) Close();
        break;
    }
    if (current) KeepOnScreen(); // one that closes stays where it stands, though its control may have moved
}

}
