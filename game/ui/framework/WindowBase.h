// A window: a layout below layouts/Window, and the class that REGISTER_WINDOW gives to its number.
// docs/adding-a-window.md shows how to write one.
#pragma once
#include "engine/scene/Task.h"
#include "game/ui/framework/EWindow.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/View.h"

#include <any>

namespace engine {
class Button;
}

namespace game {

class StackWindowController;
class MonoTransition;

void LogWrongData(const std::type_info& wanted, const std::type_info& given);
// What a window was opened with. Null without data, and (logged) with data of another type.
template <class T> const T* OpenedWith(const std::any& data) {
    auto* given = std::any_cast<T>(&data);
    if (!given && data.has_value()) LogWrongData(typeid(T), data.type());
    return given;
}

class WindowBase : public View {
public:
    WindowBase();
    EWindow WindowId() const;
    void SetController(StackWindowController* shownBy);

    // Enters anew, also when it is shown already or about to leave. OnEnterBegin has run when this returns.
    void Show(std::any data = {});
    void WindowLeave(); // with all windows inside it; nothing when it is hidden or leaves already
    void Close();       // leaves, and tells the controller
    virtual void Destroy();

    // The player wants to leave: the button called "close", and the back key wherever that button can be
    // pressed. A window is left in other ways too, such as by a match that begins: whatever must happen then
    // belongs in OnLeaveBegin.
    virtual void OnBack() { Close(); }
    virtual bool MayLeave() const;                     // whether the back key does anything now
    virtual bool TakesOffers() const { return false; } // popups may come over it by themselves
    // Of one with kShowsGains: what to open it with again; empty once the player has seen all.
    virtual std::any Unseen() const { return {}; }
    void GoBack(); // the key

    bool IsShown() const { return Owner().IsActiveSelf(); } // also while it enters and leaves
    bool IsLeaving() const { return stage == Stage::Leaving; }
    bool IsInteractable() const; // not while it enters, leaves or stands still
    // As long as somebody holds this, the window takes neither touches nor keys. A task keeps it in a
    // variable of its own: so no window waits for a task that has ended.
    [[nodiscard]] std::shared_ptr<void> StandStill();

protected:
    // `data` is what the window was opened with: OpenedWith<ClubWindowData>(data). It is empty when the
    // window comes back from under another one.
    virtual void OnEnterBegin(const std::any& /*data*/) {}
    virtual void OnEnterEnd(const std::any& /*data*/) {} // once it has fully appeared
    virtual void OnLeaveBegin() {}
    virtual void OnLeaveEnd() {} // once it is hidden

    // Play the transitions "enter" and "leave" of the layout, where it has them. Without "leave", what has
    // entered by one fades.
    virtual engine::Task EnterAnim();
    virtual engine::Task LeaveAnim();

    // Whether it is still the same opening: false once the window has left, or was opened again.
    auto ThisOpening() {
        return [window = engine::Handle<WindowBase>(*this), opening = run] {
            return window && window->run == opening;
        };
    }
    // For replies and delayed calls: does nothing after this opening.
    template <class T, class R, class... A> auto WhileShown(R (T::*method)(A...)) {
        return [target = static_cast<T*>(this), method, isOpen = ThisOpening()](A... args) {
            if (isOpen()) (target->*method)(std::forward<A>(args)...);
        };
    }
    // Sends a request behind the wait panel, and calls `done` with the reply. When it fails, the player may
    // try again: `send` is asked anew. After this opening, nothing is heard of it.
    //
    //     Request([uuids](auto reply) { return NetworkManager::GetMailRewardRequest(uuids, reply); },
    //             &MailInfoWindow::OnGotReward);
    template <class T, class Send, class... A>
    void Request(Send send, void (T::*done)(A...), RequestFailure failure = {}) {
        auto call = [target = static_cast<T*>(this), done](A... reply) { (target->*done)(reply...); };
        SendWithRetry(ThisOpening(), std::move(send), call, std::move(failure));
    }

private:
    bool CanBePressed(const engine::Button& button) const;
    engine::Button* InnerWayOut() const;

    enum class Stage { Hidden, Entering, Shown, Leaving };
    void Start(Stage next, engine::Task process);
    engine::Task Enter(std::any data);
    engine::Task Leave();
    void LetInnerLeave();
    void ShowStage(Stage now);

    engine::Handle<StackWindowController> controller;
    engine::TaskHandle process;
    int run = 0; // counts entries and leavings
    Stage stage{};
    std::weak_ptr<void> standstill;
    Part<MonoTransition> enterTransition, leaveTransition;
    Part<engine::Button> closeButton;
};

// All windows, by number.
namespace Windows {

struct Kind {
    const engine::ComponentType* type = nullptr; // null: not registered
    void (*fillSample)() = nullptr;              // gives its keepers something to show
    std::any (*sample)() = nullptr;              // data to look at the window with
    std::optional<EWindow> behind = {};          // of a popup: the window that it is opened from
    bool isGuided = false;                       // it is an IGuide
    bool isLane = false;                         // it lies over a lane while the player throws
    bool isForLane = false;                      // a popup that may cover that
    bool showsGains = false;                     // a popup with what the player has got
};
const Kind& KindOf(EWindow id);
void FillSample(EWindow id);          // and what lies behind it
Kind Register(EWindow id, Kind kind); // gives the former one

// A hidden new one; null when it can't be made.
WindowBase* Load(EWindow id, engine::Object& parent);
// What the layout lacks for the window and all views in it: `CommonPopupWindow: Button "ok"`.
std::vector<std::string> MissingParts(const WindowBase& window);

template <class T> Kind MakeKind() {
    Kind kind{&engine::TypeOf<T>()};
    if constexpr (requires { T::FillSample(); }) kind.fillSample = T::FillSample;
    if constexpr (requires { T::Sample(); }) kind.sample = [] { return std::any(T::Sample()); };
    if constexpr (requires { T::kBehind; }) kind.behind = T::kBehind;
    kind.isGuided = requires(T& window) { window.GetGuideType(); };
    if constexpr (requires { T::kIsLane; }) kind.isLane = T::kIsLane;
    if constexpr (requires { T::kIsForLane; }) kind.isForLane = T::kIsForLane;
    if constexpr (requires { T::kShowsGains; }) kind.showsGains = T::kShowsGains;
    return kind;
}

}

// `EWindow::Name`, or what `WindowCalled` makes of the name when it isn't listed there.
template <class Listed> constexpr EWindow NumberOf(Listed listed, std::string_view name) {
    if constexpr (requires { listed(EWindow()); }) {
        return listed(EWindow());
    } else {
        return WindowCalled(name);
    }
}

// In the window's .cpp, inside its namespace:
//
//     REGISTER_WINDOW(RewardWindow, RewardWindow, Popup, "Popup/RewardWindow")
//
// names the window, its class, its EWindowKind and its layout (see WindowEntry). To look at and test it, the
// class may have a static Sample(), which gives the data to open it with, FillSample(), which fills its own
// keepers, and for a popup kBehind, the window behind it. A popup that may open while the player throws has
// kIsForLane; any other waits until then. One that shows what the player has got has kShowsGains, and says by
// Unseen() what is left to see: it comes again when something else has taken the screen.
#define REGISTER_WINDOW(id, T, kind, ...)                                                                    \
    REGISTER_COMPONENT(T)                                                                                    \
    namespace {                                                                                              \
    constexpr ::game::EWindow kNumberOf##id =                                                                \
        ::game::NumberOf([]<class E>(E) -> decltype(E::id) { return E::id; }, #id);                          \
    const auto enteredWindow##id =                                                                           \
        ::game::ListWindow(kNumberOf##id, {#id, ::game::EWindowKind::kind, __VA_ARGS__});                    \
    const auto registeredWindow##id =                                                                        \
        ::game::Windows::Register(kNumberOf##id, ::game::Windows::MakeKind<T>());                            \
    }

}
