// Advertises the gift bags in the lobby: their buttons slide in one at a time, in turn. A touch opens
// GiftBagWnd. The component is on the object in which the buttons are seen, and its children are the buttons.
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/openings/ShopWindowData.h"

using namespace engine;

namespace game {

namespace {

class GiftBagContent final : public Component {
public:
    void OnAwake() override {
        changed = SignalMgr::Subscribe<EGameEvent::GiftBagTimeRefesh>(this, &GiftBagContent::OnBagsChanged);
        closed = SignalMgr::Subscribe<EGameEvent::OnCloseGiftBag>([this](int index) { ShowNext(index); });
        asked = SignalMgr::Subscribe<EGameEvent::OnPopGiftBag>([this] {
            UIManager::Instance().OfferNext([self = Handle(*this)](UIManager&) {
                if (self) self->OfferGiftBag();
            });
        });
        InitBtns();
    }
    void OnUpdate() override;

private:
    void InitBtns();
    void OnBagsChanged();
    void ShowNext(int after);
    void OnGiftBagClick(int index);
    void OfferGiftBag();
    void ShowGiftBagWnd(int index);

    std::vector<std::string> offered; // the uuids of all bags, as the buttons were made
    struct Shown {
        std::string uuid; // of the bag; one from a newer server has no button, and no page in GiftBagWnd
        Handle<Object> button;
    };
    std::vector<Shown> shown;
    int curIndex = 0;      // of the button that is seen
    double nextSecond = 0; // when the bags are updated again, on the real-time clock
    double nextBag = 0;    // when the next button slides in, on the same clock
    engine::Connection changed, closed, asked;
};
REGISTER_COMPONENT(GiftBagContent)

constexpr float kAside = 350; // where the other buttons wait
constexpr float kSlideSeconds = 0.3f;

// Wide screens also show the place aside, so that a button which waits there has to be invisible.
void SetSeen(Object& button, bool isSeen) {
    CanvasGroup& group = CanvasGroup::Of(button);
    group.alpha = isSeen ? 1 : 0;
    group.blocksTouches = isSeen;
}

// After a change, it goes on with the next button.
void GiftBagContent::InitBtns() {
    DestroyChildren(Owner());
    offered = Bags().OfferedIds();
    shown.clear();
    for (const GiftBagItem& bag : Bags().Offered()) {
        const auto* row = FindRow<GiftData>(bag.item.id);
        Object* button = row ? Instantiate("Package/Bag/Button/" + row->param, &Owner()) : nullptr;
        if (!button) continue;
        shown.push_back({bag.item.uuid, *button});
        button->rect->SetAnchoredPosition({kAside, 0});
        SetSeen(*button, false);
        button->Need<Button>().clicked.Connect(
            this, [this, index = int(shown.size()) - 1] { OnGiftBagClick(index); });
        auto* time = button->GetInChildren<CountdownLabel>(true);
        if (!time) continue;
        time->Owner().SetActive(!bag.isUnlimit);
        time->CountDown(bag.time);
    }
    curIndex = std::clamp(curIndex, 0, std::max(int(shown.size()) - 1, 0));
    ShowNext(curIndex);
}

void GiftBagContent::OnBagsChanged() {
    if (Bags().OfferedIds() != offered) InitBtns();
}

void GiftBagContent::OnUpdate() {
    if (Clock::RealTime() >= nextSecond) {
        nextSecond = Clock::RealTime() + 1;
        Bags().Update();
    }
    if (shown.size() > 1 && Clock::RealTime() >= nextBag) ShowNext(curIndex);
}

// The button that is seen slides out, and then the one after `after` slides in.
void GiftBagContent::ShowNext(int after) {
    constexpr double kSecondsForEach = 3;
    nextBag = Clock::RealTime() + kSecondsForEach;
    if (shown.empty()) return;
    const int former = curIndex;
    curIndex = (after + 1) % int(shown.size());

    // Tweens end with their button, so it is still there when they call these functions.
    const auto slide = [](Object& button, float to, Ease ease) {
        Tween::KillAll(button);
        return Tween::Anchored(*button.rect, {to, 0}, kSlideSeconds).SetEase(ease);
    };
    Object& gone = *shown.at(std::size_t(former)).button;
    Object& next = *shown.at(std::size_t(curIndex)).button;
    const bool isAnother = &gone != &next;
    if (isAnother) slide(gone, kAside, Ease::InCubic).OnComplete([&gone] { SetSeen(gone, false); });
    slide(next, 0, Ease::OutBack).SetDelay(isAnother ? kSlideSeconds : 0).OnStart([&next] {
        SetSeen(next, true);
    });
}

void GiftBagContent::OnGiftBagClick(int index) {
    GAHelper::DesignEvent("click_novicepack");
    ShowGiftBagWnd(index);
}

// Opens the window by itself, with a bag that is new.
void GiftBagContent::OfferGiftBag() {
    const GiftBagItem* offer = Bags().NewOffer();
    if (!offer) return;
    const auto button = std::ranges::find(shown, offer->item.uuid, &Shown::uuid);
    if (button != shown.end()) ShowGiftBagWnd(int(button - shown.begin()));
}

void GiftBagContent::ShowGiftBagWnd(int index) {
    if (!Owner().IsActive() || shown.empty()) return;
    Bags().wasShown = true;
    UIManager::Instance().ShowPopupWindow(EWindow::GiftBag,
                                          ShowOption::Data(NewGiftBagParam{index, *Owner().rect}));
}

}

}
