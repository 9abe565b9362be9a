// What the game knows of each window before it is made, and how a window's .cpp tells it: REGISTER_WINDOW.
#pragma once
#include "engine/scene/Component.h"
#include "game/ui/framework/EWindow.h"

#include <any>

namespace game {

class WindowBase;

namespace Windows {

struct Kind {
    const engine::ComponentType* type = nullptr; // the window's class; null: not registered
    void (*fillSample)() = nullptr;              // gives its keepers something to show
    std::any (*sample)() = nullptr;              // data to look at the window with
    std::optional<EWindow> behind = {};          // of a popup: the window that it is opened from
    bool isGuided = false;                       // guides can lead through it (IGuide)
    bool isLane = false;                         // it lies over a lane while the player throws
    bool isForLane = false;                      // a popup that may open above such a window
    bool showsGains = false;                     // a popup with what the player has got
};
const Kind& KindOf(EWindow id);
std::optional<EWindow> IdOf(const engine::ComponentType& type);
Kind Register(EWindow id, Kind kind); // returns the one that was registered before
void FillSample(EWindow id);          // for this window, and what lies behind it

// Makes a window, still hidden. Null when it can't be made.
WindowBase* Load(EWindow id, engine::Object& parent);
// What the layout lacks for the window and all views in it: `CommonPopupWindow: Button "ok"`.
std::vector<std::string> MissingParts(const WindowBase& window);

// Reads the kind from the static members of the window's class, as far as it has them.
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

// The number of a window: `listed` gives EWindow::Name, and can only be called if there is such a member.
// All others have the one that WindowCalled makes of the name.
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
// static members:
// - Sample() gives data to open it with, and FillSample() fills its keepers, to look at it and to test it
// - kBehind, of a popup, is the window that it is opened from
// - kIsForLane: a popup that may open while the player throws. Any other waits until then
// - kShowsGains: a popup that shows what the player has got. WindowBase::Unseen says what is left to see: it
//   comes again when something else has taken the screen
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
