#include "game/ui/framework/WindowBase.h"

#include "common/GameConstDefine.h"
#include "engine/base/TypeName.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/platform/Input.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/BubbleClicks.h"
#include "game/ui/framework/StackWindowController.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/transition/Transition.h"
#include "game/ui/guide/Guide.h"

using namespace engine;

namespace game {

namespace Windows {

namespace {
std::map<EWindow, Kind>& Kinds() {
    static std::map<EWindow, Kind> kinds;
    return kinds;
}
}

const Kind& KindOf(EWindow id) { return Kinds()[id]; }
void FillSample(EWindow id) {
    const Kind& kind = KindOf(id);
    if (kind.behind) FillSample(*kind.behind);
    if (kind.fillSample) kind.fillSample();
}
Kind Register(EWindow id, Kind kind) { return std::exchange(Kinds()[id], kind); }

WindowBase* Load(EWindow id, Object& parent) {
    const char* path = GetString(id);
    const ComponentType* type = KindOf(id).type;
    if (!type) {
        GameLog::LogError(GameConstDefine::UI_WINDOW_LOG_TAG, NameOf(id), "has no class");
        return nullptr;
    }
    if (!path) {
        Object& page = Object::Create(NameOf(id), &parent, false);
        RectTransform::Of(page).StretchToParent();
        return &static_cast<WindowBase&>(page.Add(*type));
    }
    std::string layout = Concat(GameConstDefine::WINDOW_PATH, path);
    Object* object = Layout::Exists(layout) ? Instantiate(layout, &parent, false) : nullptr;
    if (!object) {
        GameLog::LogError(Concat("Load window resource error path: ", layout));
        return nullptr;
    }
    auto* named = object->Get<WindowBase>(); // by a layout that sets its fields
    return named ? named : &static_cast<WindowBase&>(object->Add(*type));
}

std::vector<std::string> MissingParts(const WindowBase& window) {
    std::vector<std::string> missing;
    for (View* view : window.Owner().AllInChildren<View>())
        for (const std::string& part : view->MissingParts())
            missing.push_back(Concat(view->Type().name, ": ", part));
    return missing;
}

}

void LogWrongData(const std::type_info& wanted, const std::type_info& given) {
    GameLog::LogError(
        Concat("a window wants ", SimpleTypeName(wanted), ", but was opened with ", SimpleTypeName(given)));
}

// ---- one bubble for all windows

namespace {
std::function<void()> bubbleClickHandler;
}

void RegisterBubble(std::function<void()> call) {
    UnregisterBubble();
    bubbleClickHandler = std::move(call);
}
void UnregisterBubble() {
    if (const auto call = std::exchange(bubbleClickHandler, nullptr)) call();
}
void CheckBubbleTouch() {
    const std::vector<Touch>& touches = Input::Touches();
    if (bubbleClickHandler && !touches.empty() && touches[0].phase == TouchPhase::Began &&
        CanvasInput::IsOverInterface(touches[0].position))
        UnregisterBubble();
}

WindowBase::WindowBase()
    : enterTransition(this, "enter", Optional), leaveTransition(this, "leave", Optional),
      closeButton(this, "close", &WindowBase::OnBack, Optional) {}

EWindow WindowBase::WindowId() const {
    for (auto& [id, kind] : Windows::Kinds())
        if (kind.type == &Type()) return id;
    throw Fault(Concat("REGISTER_WINDOW is missing for ", Type().name));
}

void WindowBase::SetController(StackWindowController* shownBy) { controller = shownBy; }

// ---- touches and keys

bool WindowBase::IsInteractable() const { return CanvasGroup::Of(Owner()).interactable; }

void WindowBase::ShowStage(Stage now) {
    stage = now;
    CanvasGroup::Of(Owner()).interactable = stage == Stage::Shown && standstill.expired();
}

std::shared_ptr<void> WindowBase::StandStill() {
    std::shared_ptr<void> held = standstill.lock();
    if (held) return held;
    held = std::shared_ptr<void>(this, [self = Handle(*this)](void*) {
        if (self) self->ShowStage(self->stage);
    });
    standstill = held;
    ShowStage(stage);
    return held;
}

bool WindowBase::MayLeave() const { return !closeButton || CanBePressed(*closeButton); }

bool WindowBase::CanBePressed(const Button& button) const {
    if (!button.IsActive() || !button.IsInteractable()) return false;
    for (const Object* part = &button.Owner(); part != &Owner(); part = part->Parent())
        if (const CanvasGroup* group = part->rect->group;
            group && (!group->interactable || !group->blocksTouches))
            return false;
    return true;
}

// Of what is open inside the window, the one in front. It is known by its sound.
Button* WindowBase::InnerWayOut() const {
    const std::vector<Button*> buttons = Owner().AllInChildren<Button>(false);
    const auto leadsOut = [this](const Button* button) {
        return (button->sound == "close" || button->sound == "back") && button != closeButton.Get() &&
               CanBePressed(*button);
    };
    const auto found = std::find_if(buttons.rbegin(), buttons.rend(), leadsOut);
    return found == buttons.rend() ? nullptr : *found;
}

void WindowBase::GoBack() {
    if (!IsInteractable()) return;
    if (Button* inner = InnerWayOut()) return inner->Click();
    if (!MayLeave()) return;
    AudioManager::Instance().PlayEffect(AudioEnum::back);
    GameLog::Log(GameConstDefine::UI_WINDOW_LOG_TAG, Owner().name, "on back");
    OnBack();
}

// ---- coming and going

void WindowBase::Start(Stage next, Task task) {
    process.Stop();
    int number = ++run;
    ShowStage(next);
    TaskHandle started = StartTask(*this, std::move(task));
    if (number == run)
        process = started;
    else
        started.Stop(); // its first step has shown or closed the window again
}

void WindowBase::Show(std::any data) {
    Owner().SetActive(true);
    Canvas::ShowWhole();
    Start(Stage::Entering, Enter(std::move(data)));
}

void WindowBase::WindowLeave() {
    if (IsActive() && stage != Stage::Leaving) Start(Stage::Leaving, Leave());
}

Task WindowBase::Enter(std::any data) {
    const int number = run;
    RunGuarded("OnEnterBegin", [&] { OnEnterBegin(data); });
    if (number != run) co_return;
    if (leaveTransition) {
        leaveTransition->Stop();
    } else {
        Tween::KillAll(CanvasGroup::Of(Owner()));
        CanvasGroup::Of(Owner()).alpha = 1;
    }
    try {
        co_await EnterAnim();
    } catch (...) {
        LogCaught("EnterAnim");
    }
    RunGuarded("OnEnterEnd", [&] { OnEnterEnd(data); });
    SignalMgr::Raise<EGameEvent::OnWndOpen>();
    if (number != run) co_return;
    if (auto* guided = dynamic_cast<IGuide*>(this)) {
        auto kinds = guided->GetGuideType();
        EGuideProxyType current = GuideProxyManager::CurrentType;
        if (current != EGuideProxyType::None && std::count(kinds.begin(), kinds.end(), current))
            GuideProxyManager::StartUpGuide(*this, 0);
    }
    if (number == run) ShowStage(Stage::Shown);
}

void WindowBase::LetInnerLeave() {
    std::vector<Handle<StackWindowController>> stacks;
    for (auto* stack : Owner().AllInChildren<StackWindowController>(false)) stacks.emplace_back(*stack);
    for (auto& stack : stacks)
        if (stack) stack->ClearWindow();
    std::vector<Handle<WindowBase>> windows;
    for (auto* window : Owner().AllInChildren<WindowBase>(false)) windows.emplace_back(*window);
    for (auto& window : windows)
        if (window && window.Get() != this) window->WindowLeave();
}

Task WindowBase::Leave() {
    const int number = run;
    LetInnerLeave();
    RunGuarded("bubble", UnregisterBubble);
    RunGuarded("OnLeaveBegin", [&] { OnLeaveBegin(); });
    GuideManager::SetGuidePopToggle(false);
    if (number != run) co_return;
    if (enterTransition) enterTransition->Stop();
    try {
        co_await LeaveAnim();
    } catch (...) {
        LogCaught("LeaveAnim");
    }
    std::function<bool()> haveInnerLeft = [this] {
        return std::ranges::all_of(Owner().AllInChildren<WindowBase>(false), [this](auto* window) {
            return window == this || window->stage != Stage::Leaving;
        });
    };
    co_await Until(std::move(haveInnerLeft));
    Owner().SetActive(false);
    stage = Stage::Hidden;
    RunGuarded("OnLeaveEnd", [&] { OnLeaveEnd(); });
    SignalMgr::Raise<EGameEvent::OnWndClose>();
}

Task WindowBase::EnterAnim() {
    if (enterTransition) co_return co_await enterTransition->PlayUntilFinish();
    co_await NextFrame();
}

// What fades in fades out, too: gone at once, it would leave the screen dark until the next one has come.
Task WindowBase::LeaveAnim() {
    constexpr float kFade = 0.15f;
    if (leaveTransition) co_return co_await leaveTransition->PlayUntilFinish();
    if (enterTransition) co_return co_await Tween::Fade(CanvasGroup::Of(Owner()), 0, kFade).Done();
    co_await NextFrame();
}

void WindowBase::Close() {
    Handle<WindowBase> self(*this);
    WindowLeave();
    if (self && controller) controller->OnWindowClose(*this);
}

void WindowBase::Destroy() {
    GameLog::Log(GameConstDefine::UI_WINDOW_LOG_TAG, "Destroy window", Owner().name);
    engine::Destroy(Owner());
}

}
