#include "game/ui/framework/WindowBase.h"

#include "common/GameConstDefine.h"
#include "engine/base/TypeName.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/BubbleClicks.h"
#include "game/ui/framework/StackWindowController.h"
#include "game/ui/framework/transition/Transition.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

void LogWrongData(const std::type_info& wanted, const std::type_info& given) {
    GameLog::LogError(
        Concat("a window wants ", SimpleTypeName(wanted), ", but was opened with ", SimpleTypeName(given)));
}

WindowBase::WindowBase()
    : enterTransition(this, "enter", Optional), leaveTransition(this, "leave", Optional),
      closeButton(this, "close", &WindowBase::OnBack, Optional) {}

EWindow WindowBase::WindowId() const {
    if (const auto id = Windows::IdOf(Type())) return *id;
    throw Fault(Concat("REGISTER_WINDOW is missing for ", Type().name));
}

void WindowBase::SetController(StackWindowController* shownBy) { controller = shownBy; }

// ---- touches and keys

bool WindowBase::IsInteractable() const { return CanvasGroup::Of(Owner()).interactable; }

void WindowBase::SetStage(Stage now) {
    stage = now;
    UpdateInteractable();
}
void WindowBase::UpdateInteractable() {
    CanvasGroup::Of(Owner()).interactable = stage == Stage::Shown && standstill.expired();
}

std::shared_ptr<void> WindowBase::StandStill() {
    std::shared_ptr<void> held = standstill.lock();
    if (held) return held;
    const auto wakeUp = [self = Handle(*this)](void*) {
        if (self) self->UpdateInteractable();
    };
    held = std::shared_ptr<void>(this, wakeUp); // deletes nothing: wakes the window when the last one lets go
    standstill = held;
    UpdateInteractable();
    return held;
}

namespace {

// `button` lies inside the window.
bool CanBePressed(const Button& button, const Object& window) {
    if (!button.IsActive() || !button.IsInteractable()) return false;
    for (const Object* part = &button.Owner(); part != &window; part = part->Parent()) {
        const CanvasGroup* group = part->rect->group;
        const bool isShut = group && (!group->interactable || !group->blocksTouches);
        if (isShut) return false;
    }
    return true;
}

// The button that closes what is open inside the window, such as a chat: of several the one in front. Layouts
// give the sounds "close" and "back" to such buttons only. Null when nothing is open there.
Button* InnerWayOut(const Object& window, const Button* closeButton) {
    const std::vector<Button*> buttons = window.AllInChildren<Button>(false);
    const auto leadsOut = [&](const Button* button) {
        return (button->sound == "close" || button->sound == "back") && button != closeButton &&
               CanBePressed(*button, window);
    };
    const auto found = std::find_if(buttons.rbegin(), buttons.rend(), leadsOut);
    return found == buttons.rend() ? nullptr : *found;
}

}

void WindowBase::GoBack() {
    if (!IsInteractable()) return;
    if (Button* inner = InnerWayOut(Owner(), closeButton.Get())) return inner->Click();
    if (!MayLeave()) return;
    AudioManager::Instance().PlayEffect(AudioEnum::back);
    GameLog::Log(GameConstDefine::UI_WINDOW_LOG_TAG, Owner().name, "on back");
    OnBack();
}

bool WindowBase::MayLeave() const { return !closeButton || CanBePressed(*closeButton, Owner()); }

// ---- coming

void WindowBase::Show(std::any data) {
    Owner().SetActive(true);
    Canvas::ShowWhole();
    Change(Stage::Entering, Enter(std::move(data)));
}

void WindowBase::Change(Stage next, Task task) {
    process.Stop();
    changes++;
    const int thisChange = changes;
    SetStage(next);
    TaskHandle started = StartTask(*this, std::move(task)); // has run up to its first wait
    const bool isOver = changes != thisChange;              // and may have shown or closed the window again
    if (isOver)
        started.Stop();
    else
        process = started;
}

// A guide that leads through several windows has its next step here.
static void ContinueGuide(WindowBase& window) {
    auto* guided = dynamic_cast<IGuide*>(&window);
    if (!guided) return;
    const std::vector<EGuideProxyType> guides = guided->GetGuideType();
    const EGuideProxyType current = GuideProxyManager::CurrentType;
    const bool leadsHere = current != EGuideProxyType::None && std::ranges::count(guides, current) > 0;
    if (leadsHere) GuideProxyManager::StartUpGuide(window, 0);
}

Task WindowBase::Enter(std::any data) {
    const int thisChange = changes;
    RunGuarded("OnEnterBegin", [&] { OnEnterBegin(data); });
    if (changes != thisChange) co_return;
    if (leaveTransition) {
        leaveTransition->Stop();
    } else { // it may have faded out
        Tween::KillAll(CanvasGroup::Of(Owner()));
        CanvasGroup::Of(Owner()).alpha = 1;
    }
    try {
        co_await EnterAnim();
    } catch (...) {
        LogCaught("EnterAnim");
    }
    RunGuarded("OnEnterEnd", [&] { OnEnterEnd(data); });
    SignalMgr::Raise<EGameEvent::OnWndOpen>(); // even if it has closed there: it was open
    if (changes != thisChange) co_return;
    ContinueGuide(*this);
    if (changes == thisChange) SetStage(Stage::Shown);
}

Task WindowBase::EnterAnim() {
    if (enterTransition) co_return co_await enterTransition->PlayUntilFinish();
    co_await NextFrame();
}

// ---- going

void WindowBase::Close() {
    const Handle<WindowBase> self(*this);
    WindowLeave();
    const bool exists = bool(self); // OnLeaveBegin may have destroyed it
    if (exists && controller) controller->OnWindowClose(*this);
}

void WindowBase::WindowLeave() {
    if (IsActive() && stage != Stage::Leaving) Change(Stage::Leaving, Leave());
}

// By handles, since each that leaves may destroy others.
static void LetInnerLeave(const WindowBase& outer) {
    std::vector<Handle<StackWindowController>> stacks;
    for (auto* stack : outer.Owner().AllInChildren<StackWindowController>(false)) stacks.emplace_back(*stack);
    for (auto& stack : stacks)
        if (stack) stack->ClearWindow();
    std::vector<Handle<WindowBase>> windows;
    for (auto* window : outer.Owner().AllInChildren<WindowBase>(false)) windows.emplace_back(*window);
    for (auto& window : windows)
        if (window && window.Get() != &outer) window->WindowLeave();
}

static bool HaveInnerLeft(const WindowBase& outer) {
    return std::ranges::all_of(
        outer.Owner().AllInChildren<WindowBase>(false),
        [&outer](const WindowBase* window) { return window == &outer || !window->IsLeaving(); });
}

Task WindowBase::Leave() {
    const int thisChange = changes;
    LetInnerLeave(*this);
    RunGuarded("bubble", UnregisterBubble);
    RunGuarded("OnLeaveBegin", [&] { OnLeaveBegin(); }); // in any case, even if those have shown it again
    GuideManager::SetGuidePopToggle(false);
    if (changes != thisChange) co_return;
    if (enterTransition) enterTransition->Stop();
    try {
        co_await LeaveAnim();
    } catch (...) {
        LogCaught("LeaveAnim");
    }
    co_await Until([this] { return HaveInnerLeft(*this); });
    Owner().SetActive(false);
    SetStage(Stage::Hidden);
    RunGuarded("OnLeaveEnd", [&] { OnLeaveEnd(); });
    SignalMgr::Raise<EGameEvent::OnWndClose>();
}

// What fades in fades out, too: gone at once, it would leave the screen dark until the next one has come.
Task WindowBase::LeaveAnim() {
    constexpr float kFade = 0.15f;
    if (leaveTransition) co_return co_await leaveTransition->PlayUntilFinish();
    if (enterTransition) co_return co_await Tween::Fade(CanvasGroup::Of(Owner()), 0, kFade).Done();
    co_await NextFrame();
}

void WindowBase::Destroy() {
    GameLog::Log(GameConstDefine::UI_WINDOW_LOG_TAG, "Destroy window", Owner().name);
    engine::Destroy(Owner());
}

}
