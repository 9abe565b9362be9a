// A window: a layout below layouts/Window, and the class that REGISTER_WINDOW gives to its number.
// docs/adding-a-window.md shows how to write one.
#pragma once
#include "engine/scene/Task.h"
#include "game/ui/framework/EWindow.h"
#include "game/ui/framework/View.h"

#include <any>

namespace engine {
class Button;
}

namespace game {

class StackWindowController;
class MonoTransition;

class WindowBase : public View {
public:
    WindowBase();
    EWindow WindowId() const;
    StackWindowController* Controller() const;
    void SetController(StackWindowController* shownBy);

    // Enters anew, also when it is shown already or about to leave. OnEnterBegin has run when this returns.
    void Show(std::any data = {});
    virtual void WindowLeave(); // nothing when it is hidden
    void Close();               // leaves, and tells the controller
    virtual void Destroy();
    virtual void OnBack(); // the back key; closes the window

    bool IsShown() const { return Owner().IsActiveSelf(); } // also while it enters and leaves
    bool IsInteractable() const;
    void SetInteractable(bool takesTouches); // off while it enters and leaves

protected:
    // `data` is what the window was opened with: std::any_cast<ClubWindowData>(&data). It is empty when the
    // window comes back from under another one.
    virtual void OnEnterBegin(const std::any& /*data*/) {}
    virtual void OnEnterEnd(const std::any& /*data*/) {} // once it has fully appeared
    virtual void OnLeaveBegin() {}
    virtual void OnLeaveEnd() {} // once it is hidden

    // Play the transitions "enter" and "leave" of the layout, where it has them.
    virtual engine::Task EnterAnim();
    virtual engine::Task LeaveAnim();

    // For replies and delayed calls: does nothing once the window has left, or was opened again.
    template <class T, class R, class... A> auto WhileShown(R (T::*method)(A...)) {
        return [target = engine::Handle<T>(static_cast<T*>(this)), method, opening = run](A... args) {
            if (T* alive = target.Get(); alive && alive->run == opening)
                (alive->*method)(std::forward<A>(args)...);
        };
    }

private:
    void OnCloseClick();
    void Start(engine::Task process);
    engine::Task Enter(std::any data);
    engine::Task Leave();

    engine::Handle<StackWindowController> controller;
    engine::TaskHandle process;
    int run = 0; // counts entries and leavings
    Part<MonoTransition> enterTransition, leaveTransition;
    Part<engine::Button> closeButton;
};

// The windows that there are.
namespace Windows {

struct Kind {
    const engine::ComponentType* type = nullptr; // none: not there yet
    std::any (*sample)() = nullptr;              // data to look at the window with
};
const Kind& KindOf(EWindow id);
Kind Register(EWindow id, Kind kind); // gives the former one

// A hidden new one; null and logged when it isn't there.
WindowBase* Load(EWindow id, engine::Object& parent);
// What the layout lacks for the window and all views in it: `CommonPopupWindow: Button "ok"`.
std::vector<std::string> MissingParts(const WindowBase& window);

template <class T> Kind MakeKind() {
    if constexpr (requires { T::Sample(); }) {
        return {&engine::TypeOf<T>(), [] { return std::any(T::Sample()); }};
    } else {
        return {&engine::TypeOf<T>()};
    }
}

}

// In the window's .cpp, inside its namespace. If the class has a static Sample(), the window is looked at and
// tested with what that returns as data.
#define REGISTER_WINDOW(id, T)                                                                               \
    REGISTER_COMPONENT(T)                                                                                    \
    namespace {                                                                                              \
    const auto registeredWindow##id =                                                                        \
        ::game::Windows::Register(::game::EWindow::id, ::game::Windows::MakeKind<T>());                      \
    }

}
