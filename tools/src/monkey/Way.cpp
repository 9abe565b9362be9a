#include "tools/src/monkey/Way.h"

#include "engine/base/Text.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"

#include <deque>
#include <set>

using namespace engine;
using namespace game;

namespace {

using Way = std::vector<std::string>;

constexpr const char* kFound = "found"; // in place of controls' names, none of which is this

// Touches these controls. Then it tells the names of all that can be touched there, a line each, or that
// the window is in front. Nothing when one of the controls isn't there.
std::string TryWay(const Way& way, EWindow wanted) {
    for (const std::string& name : way) {
        const auto seen = SeenControls();
        const auto control = std::ranges::find(seen, name, &SeenControl::name);
        if (control == seen.end()) return {};
        Tap(control->pixels);
        ComeToRest();
    }
    if (IsInFront(wanted)) return kFound;
    std::string names;
    for (const SeenControl& control : SeenControls()) names += control.name + '\n';
    return names;
}

}

bool GoHome() {
    constexpr int kMostTouches = 30;
    constexpr const char* kWaysOut[] = {"Interface/rewards", "/close", "/no", "/back", "dock/shelf/tabs/2"};
    for (int touches = 0; touches < kMostTouches; touches++) {
        ComeToRest();
        const auto seen = SeenControls();
        const auto find = [&](std::string_view end) {
            return std::ranges::find_if(seen, [&](auto& control) { return control.name.ends_with(end); });
        };
        if (find("menu/entrance") != seen.end()) return true; // which only the lobby has
        auto next = seen.end();
        for (const char* way : kWaysOut)
            if (next == seen.end()) next = find(way);
        if (next == seen.end()) // a guide lets nothing else be touched than what it leads to
            next = std::ranges::find_if(seen, [](auto& control) { return control.window != nullptr; });
        if (next != seen.end()) Tap(next->pixels);
    }
    return false;
}

// Tries the shortest ways first, each in a copy of the process, which can only hand back a text (see
// Suppose.h). Each control is only tried where it has come into sight first.
std::vector<std::string> FindWay(EWindow wanted) {
    constexpr std::size_t kMostTouches = 4, kMostControls = 600;
    std::set<std::string> tried;
    std::deque<Way> ways{{}}; // still to be tried; the first one is to stay here
    while (!ways.empty() && tried.size() < kMostControls) {
        const Way way = std::move(ways.front());
        ways.pop_front();
        const std::string end = Suppose([&] { return TryWay(way, wanted); });
        if (end == kFound) return way;
        if (way.size() == kMostTouches) continue;
        for (std::string_view name : Split(end, "\n")) {
            if (name.empty() || !tried.emplace(name).second) continue;
            Way longer = way;
            longer.emplace_back(name);
            ways.push_back(std::move(longer));
        }
    }
    return {};
}
