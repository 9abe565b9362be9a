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

namespace {

// A finger that only taps on, where it has just closed something, is on its way to nothing.
bool IsFingerOnItsWay() {
    return !std::ranges::all_of(Input::Touches(), &Touch::IsOver) && !Taps::IsTappingOn();
}

WindowBase* FrontPopup() {
    const UIManager& ui = UIManager::Instance();
    return ui.currentPopupWindowCount() > 0 ? ui.Front() : nullptr;
}

// The page on top if nothing lies over it, not even a friend's challenge that waits for an answer; or null.
const WindowBase* FreePage() {
    const UIManager& ui = UIManager::Instance();
    const Object* challenge = ui.Owner().Find("challenge/panel");
    const bool isChallenged = challenge && challenge->IsActiveSelf();
    const bool isFree = !isChallenged && ui.InFront() == EFront::Page && !ui.IsQuiet();
    return isFree ? ui.GetTop() : nullptr;
}

}

// ---- when they may open

void UnaskedPopups::FirstMoment::Update(bool isOpen) {
    constexpr double kSeconds = 0.2;
    constexpr int kFrames = 4; // at least, however long they take
    if (!isOpen) {
        stage = Stage::Covered;
        return;
    }
    if (stage == Stage::Covered) {
        stage = isNextOver ? Stage::Over : Stage::Now;
        isNextOver = false;
        frames = 0;
        since = Clock::RealTime();
    }
    frames++;
    const bool hasPassed = frames > kFrames && Clock::RealTime() - since > kSeconds;
    if (hasPassed || IsFingerOnItsWay()) stage = Stage::Over;
}

bool UnaskedPopups::IsFree() const {
    constexpr double kRest = 0.4; // seconds since the last touch
    const WindowBase* page = FreePage();
    if (!page || Clock::RealTime() - touchedAt < kRest) return false;
    // The page, and the windows inside it, have come to rest.
    return std::ranges::all_of(page->Owner().AllInChildren<WindowBase>(false), &WindowBase::IsInteractable);
}

bool UnaskedPopups::IsLobbyOpen() const {
    const WindowBase* page = FreePage();
    const auto isSeenPopup = [](auto& child) { // also one that is leaving
        return child->template Get<WindowBase>() && child->IsActiveSelf();
    };
    return page && page->TakesOffers() && !GuideManager::guiding() &&
           std::ranges::none_of(Owner().Children(), isSeenPopup);
}

// ---- how they open

void UnaskedPopups::OpenNext() {
    const WindowBase* page = UIManager::Instance().GetTop();
    const bool isInLobby = page && page->TakesOffers();
    if (!isInLobby) firstMoment.SetPassing(false);
    firstMoment.Update(IsLobbyOpen());
    const bool isNow = firstMoment.IsNow();
    if (!isInLobby || firstMoment.IsOver())
        std::erase_if(waiting, [](const Entry& entry) { return entry.when == When::ThisArrival; });
    while (isNow && !waiting.empty() && IsLobbyOpen()) {
        const Open open = std::move(waiting.front().open);
        waiting.pop_front();
        OpenNow(open);
    }
}

static Task WaitForEndOfTaps(WindowBase& popup) {
    const auto still = popup.StandStill(); // until this task ends
    co_await Until([since = Clock::RealTime()] { return Taps::IsNoticed(since); });
}

void UnaskedPopups::OpenNow(const Open& open) {
    const WindowBase* former = FrontPopup();
    open(UIManager::Instance());
    WindowBase* popup = FrontPopup();
    if (!popup || popup == former) return; // nothing was due
    SetUnasked(*popup, true);
    StartTask(*popup, WaitForEndOfTaps(*popup));
}

void UnaskedPopups::SetUnasked(WindowBase& popup, bool isUnasked) {
    auto* mark = popup.Owner().Get<ComesUnasked>();
    if (!mark) mark = &popup.Owner().Add<ComesUnasked>();
    mark->SetEnabled(isUnasked);
}

void UnaskedPopups::HearTouches() {
    if (!Input::Touches().empty()) touchedAt = Clock::RealTime();
    WindowBase* popup = FrontPopup();
    const auto* mark = popup ? popup->Owner().Get<ComesUnasked>() : nullptr;
    const bool isUnasked = mark && mark->IsEnabled();
    if (!isUnasked || !popup->IsInteractable()) return;

    const auto isBeside = [&](const Touch& touch) {
        return touch.phase == TouchPhase::Began &&
               CanvasInput::ObjectAt(touch.position) == &NeedChild(Owner(), "mask");
    };
    if (std::ranges::none_of(Input::Touches(), isBeside)) return;
    if (popup->Owner().GetInChildren<AsksOnce>(true)) return;
    popup->GoBack(); // whoever touches what lies behind it wants to go on there
    const bool hasClosed = !popup->IsInteractable();
    firstMoment.SetPassing(hasClosed);
}

void UnaskedPopups::Forget() {
    firstMoment = {};
    Drop();
}

}
