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

// `requires { T::kBehind; }` is true if the class has that member. REGISTER_WINDOW lists them all.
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

// The number of a window: EWindow::Mail for "Mail", which is listed there; WindowCalled("News") for "News",
// which isn't. `listed` returns the member of that name, and can only be called if there is one.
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
// public members, all static but the last; one that is misspelt has no effect:
// - Sample() returns data to open it with, and FillSample() fills its keepers, to look at it and to test it
// - kBehind, of a popup: the window that it is opened from, if not the lobby
// - kIsLane: it lies over a lane while the player throws
// - kIsForLane: a popup that may open then. Any other waits until the lane has been left
// - kShowsGains: a popup with what the player has got. WindowBase::Unseen says what is left to see: it comes
//   again when something else has taken the screen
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
