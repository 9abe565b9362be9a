// A window: a layout below layouts/Window, and the class that REGISTER_WINDOW (WindowKinds.h) gives to its
// number. docs/adding-a-window.md shows how to write one.
#pragma once
#include "engine/scene/Task.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/WindowKinds.h"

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
    void SetController(StackWindowController* shownBy); // which hears when the window closes

    // Enters anew, also when it is shown already or about to leave. OnEnterBegin has run when this returns.
    void Show(std::any data = {});
    void WindowLeave(); // with all windows inside it; nothing when it is hidden or leaves already
    void Close();       // leaves, and tells the controller
    // At once, but memory stays until the frame ends: what runs may finish.
    virtual void Destroy();

    bool IsShown() const { return Owner().IsActiveSelf(); } // also while it enters and leaves
    bool IsLeaving() const { return stage == Stage::Leaving; }
    bool IsInteractable() const; // not while it enters, leaves or stands still
    // As long as somebody holds this, the window takes neither touches nor keys. A task keeps it in a
    // variable, which ends with it.
    [[nodiscard]] std::shared_ptr<void> StandStill();

    // The player wants to leave: the button called "close", and the back key wherever that button can be
    // pressed. Whatever must happen in all cases, such as when a match begins, belongs in OnLeaveBegin.
    virtual void OnBack() { Close(); }
    void GoBack();                 // the back key
    virtual bool MayLeave() const; // whether that does anything now

    virtual bool TakesOffers() const { return false; } // popups may open above it by themselves
    // Of a popup with kShowsGains: what to open it with again; empty once the player has seen all gains.
    virtual std::any Unseen() const { return {}; }

protected:
    // `data` is what the window was opened with: OpenedWith<ClubWindowData>(data). It is empty when the
    // window comes back from under another one.
    virtual void OnEnterBegin(const std::any& /*data*/) {}
    virtual void OnEnterEnd(const std::any& /*data*/) {} // once it has fully appeared
    virtual void OnLeaveBegin() {}
    virtual void OnLeaveEnd() {} // once it is hidden

    // Play the transitions "enter" and "leave" of the layout, where it has them.
    virtual engine::Task EnterAnim();
    virtual engine::Task LeaveAnim();

    // A question for later: is it still the same opening? No once the window has left, or was opened again.
    auto ThisOpening() {
        return [window = engine::Handle<WindowBase>(*this), opening = changes] {
            return window && window->changes == opening;
        };
    }
    // For replies and delayed calls: does nothing after this opening.
    template <class T, class R, class... A> auto WhileShown(R (T::*method)(A...)) {
        return [target = static_cast<T*>(this), method, isOpen = ThisOpening()](A... args) {
            if (isOpen()) (target->*method)(std::forward<A>(args)...);
        };
    }
    // Sends a request while the screen is covered, and calls `done` with the reply; `send` once more if it
    // fails and the player tries again. After this opening, nothing is heard of it.
    //
    //     Request([uuids](auto reply) { return NetworkManager::GetMailRewardRequest(uuids, reply); },
    //             &MailInfoWindow::OnGotReward);
    template <class T, class Send, class... A>
    void Request(Send send, void (T::*done)(A...), RequestFailure failure = {}) {
        auto call = [target = static_cast<T*>(this), done](A... reply) { (target->*done)(reply...); };
        SendWithRetry(ThisOpening(), std::move(send), call, std::move(failure));
    }

private:
    enum class Stage { Hidden, Entering, Shown, Leaving };
    void SetStage(Stage now);
    void UpdateInteractable();
    void Change(Stage next, engine::Task process);
    engine::Task Enter(std::any data);
    engine::Task Leave();

    engine::Handle<StackWindowController> controller;
    Stage stage{};
    // How often it has begun to enter or to leave. Whatever is called meanwhile may begin that anew: the
    // former task then ends as soon as it sees another number here, or at its next wait.
    int changes = 0;
    engine::TaskHandle process; // that enters or leaves
    std::weak_ptr<void> standstill;
    Part<MonoTransition> enterTransition, leaveTransition;
    Part<engine::Button> closeButton;
};

}
