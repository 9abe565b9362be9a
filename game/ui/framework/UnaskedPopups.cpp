#include "game/ui/framework/UnaskedPopups.h"

#include "engine/base/Clock.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Taps.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/platform/Input.h"
#include "engine/scene/Task.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UnaskedPopups)
REGISTER_COMPONENT(AsksOnce)

// One that only taps on, where it has closed something, is on its way to nothing.
bool UnaskedPopups::FirstMoment::IsNow(bool isOpen) {
    constexpr double kSeconds = 0.2;
    constexpr int kFrames = 4; // if they take longer
    const auto isDown = [](const Touch& touch) {
        return touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled;
    };
    if (!isOpen) {
        frames = 0;
        return false;
    }
    if (frames++ == 0) {
        since = Clock::RealTime();
        isOver = std::exchange(isPassed, false); // not for the finger that has led here
    }
    isOver |= (frames > kFrames && Clock::RealTime() - since > kSeconds) ||
              (std::ranges::any_of(Input::Touches(), isDown) && !Taps::IsTappingOn());
    return !isOver;
}

static WindowBase* TopPopup() {
    const UIManager& ui = UIManager::Instance();
    return ui.currentPopupWindowCount() > 0 ? ui.Front() : nullptr;
}

// A friend's challenge waits for an answer.
static bool IsChallenged() {
    const Object* challenge = UIManager::Instance().Owner().Find("challenge/panel");
    return challenge && challenge->IsActiveSelf();
}

bool UnaskedPopups::IsFree() const {
    constexpr double kRest = 0.4; // seconds since the last touch
    const UIManager& ui = UIManager::Instance();
    if (IsChallenged() || ui.InFront() != EFront::Page || ui.IsQuiet()) return false;
    if (Clock::RealTime() - touchedAt < kRest) return false;
    return std::ranges::all_of(ui.GetTop()->Owner().AllInChildren<WindowBase>(false),
                               &WindowBase::IsInteractable);
}

bool UnaskedPopups::IsLobbyOpen() const {
    const UIManager& ui = UIManager::Instance();
    const WindowBase* page = ui.GetTop();
    const auto isSeen = [](auto& popup) {
        return popup->template Get<WindowBase>() && popup->IsActiveSelf();
    };
    return page && page->TakesOffers() && ui.InFront() == EFront::Page && !GuideManager::guiding() &&
           !ui.IsQuiet() && !IsChallenged() && std::ranges::none_of(Owner().Children(), isSeen);
}

void UnaskedPopups::OpenNext() {
    const WindowBase* top = UIManager::Instance().GetTop();
    const bool isHome = top && top->TakesOffers();
    if (!isHome) firstMoment.Pass(false);
    const bool isNow = firstMoment.IsNow(IsLobbyOpen());
    if (!isHome || firstMoment.IsOver())
        std::erase_if(waiting, [](const Entry& entry) { return entry.when == When::ThisArrival; });
    while (isNow && !waiting.empty() && IsLobbyOpen()) {
        const Open open = std::move(waiting.front().open);
        waiting.pop_front();
        OpenNow(open);
    }
}

// A finger that taps on, where it has closed something, can't mean what has come in its place.
static Task LetTapsEnd(WindowBase& popup) {
    const auto still = popup.StandStill();
    const std::function<bool()> isNoticed = [since = Clock::RealTime()] { return Taps::IsNoticed(since); };
    co_await Until(isNoticed);
}

void UnaskedPopups::OpenNow(const Open& open) {
    const WindowBase* former = TopPopup();
    open(UIManager::Instance());
    WindowBase* popup = TopPopup();
    if (!popup || popup == former) return;
    SetUnasked(*popup, true);
    StartTask(*popup, LetTapsEnd(*popup));
}

void UnaskedPopups::SetUnasked(WindowBase& popup, bool isUnasked) {
    auto* mark = popup.Owner().Get<ComesUnasked>();
    (mark ? *mark : popup.Owner().Add<ComesUnasked>()).SetEnabled(isUnasked);
}

// Whoever touches what lies behind a popup that came by itself wants to go on.
void UnaskedPopups::HearTouches() {
    if (!Input::Touches().empty()) touchedAt = Clock::RealTime();
    WindowBase* popup = TopPopup();
    const auto* mark = popup ? popup->Owner().Get<ComesUnasked>() : nullptr;
    const auto isBeside = [&](const Touch& touch) {
        return touch.phase == TouchPhase::Began &&
               CanvasInput::ObjectAt(touch.position) == Owner().Find("mask");
    };
    if (!mark || !mark->IsEnabled() || !popup->IsInteractable()) return;
    if (std::ranges::none_of(Input::Touches(), isBeside)) return;
    if (popup->Owner().GetInChildren<AsksOnce>(true)) return;
    popup->GoBack();
    firstMoment.Pass(!popup->IsInteractable());
}

void UnaskedPopups::Forget() {
    firstMoment = {};
    Drop();
}

}
