// What the game knows of each window before it is made, and how a window's .cpp tells it: REGISTER_WINDOW.
#pragma once
#include "engine/scene/Component.h"
#include "game/ui/framework/EWindow.h"

#include <any>

namespace game {

class WindowBase;

namespace Windows {

// REGISTER_WINDOW says what each means.
struct Kind {
    const engine::ComponentType* type = nullptr; // the window's class; null: not registered
    void (*fillSample)() = nullptr;
    std::any (*sample)() = nullptr;
    std::optional<EWindow> behind = {};
    bool isGuided = false, isLane = false, isForLane = false, showsGains = false;
};
const Kind& KindOf(EWindow id); // an empty one if it isn't registered
std::optional<EWindow> IdOf(const engine::ComponentType& type);
Kind Register(EWindow id, Kind kind); // returns the one that was registered before
void FillSample(EWindow id);          // for this window, and what lies behind it

// Makes a window, still hidden. Null when it can't be made.
WindowBase* Load(EWindow id, engine::Object& parent);
// What the layout lacks for the window and all views in it: `CommonPopupWindow: Button "ok"`.
std::vector<std::string> MissingParts(const WindowBase& window);

// Asks the compiler for each member that REGISTER_WINDOW lists below: `requires { T::kBehind; }` is true if
// the class has a kBehind.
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

// The number of a window: for "Mail" EWindow::Mail, as that is listed there; for "News", which isn't,
// WindowCalled("News"). `listed` returns the member of that name, and can only be called if there is one.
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
// names the window, its class, its EWindowKind and its layout (see WindowEntry). The class may have these
// members, all public; any other name has no effect:
// - static Sample() returns data to open it with, to look at it and to test it
// - static FillSample() gives its keepers something to show then
// - static constexpr EWindow kBehind, of a popup: the window that it is opened from; else the lobby
// - static constexpr bool kIsLane: it lies over a lane while the player throws
// - static constexpr bool kIsForLane: a popup that may open meanwhile. Others wait until the lane is left
// - static constexpr bool kShowsGains: a popup with what the player has got. WindowBase::Unseen says what is
//   left to see: that comes again when something else has taken the screen
// - GetGuideType(), of an IGuide: guides can lead through it
#define REGISTER_WINDOW(id, T, pageOrPopup, ...)                                                             \
    REGISTER_COMPONENT(T)                                                                                    \
    namespace {                                                                                              \
    constexpr ::game::EWindow kNumberOf##id =                                                                \
        ::game::NumberOf([]<class E>(E) -> decltype(E::id) { return E::id; }, #id);                          \
    const auto enteredWindow##id =                                                                           \
        ::game::ListWindow(kNumberOf##id, {#id, ::game::EWindowKind::pageOrPopup, __VA_ARGS__});             \
    const auto registeredWindow##id =                                                                        \
        ::game::Windows::Register(kNumberOf##id, ::game::Windows::MakeKind<T>());                            \
    }

}
