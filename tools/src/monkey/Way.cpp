#include "tools/src/monkey/Way.h"

#include "engine/base/Text.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"

#include <deque>
#include <set>

using namespace engine;
using namespace game;

namespace {

using Way = std::vector<std::string>;

constexpr const char* kFound = "found";

// What can be touched at its end, a line each.
std::string Follow(const Way& way, EWindow wanted) {
    for (const std::string& name : way) {
        const auto seen = SeenControls();
        const auto control = std::ranges::find(seen, name, &SeenControl::name);
        if (control == seen.end()) return {};
        Tap(control->pixels);
        ComeToRest();
    }
    const WindowBase* front = UIManager::Instance().Front();
    if (front && front->WindowId() == wanted) return kFound;
    std::string names;
    for (const SeenControl& control : SeenControls()) names += control.name + '\n';
    return names;
}

}

bool GoHome() {
    constexpr int kMost = 30; // touches
    constexpr const char* kWaysOut[] = {"Interface/rewards", "/close", "/no", "/back", "dock/shelf/tabs/2"};
    for (int touches = 0; touches < kMost; touches++) {
        ComeToRest();
        const auto seen = SeenControls();
        const auto find = [&](std::string_view end) {
            return std::ranges::find_if(seen, [&](auto& control) { return control.name.ends_with(end); });
        };
        if (find("menu/entrance") != seen.end()) return true;
        auto next = seen.end();
        for (const char* way : kWaysOut)
            if (next == seen.end()) next = find(way);
        if (next == seen.end()) // what a guide leads to
            next = std::ranges::find_if(seen, [](auto& control) { return control.window != nullptr; });
        if (next != seen.end()) Tap(next->pixels);
    }
    return false;
}

std::vector<std::string> FindWay(EWindow wanted) {
    constexpr std::size_t kFarthest = 4, kMost = 600;
    std::set<std::string> tried;
    for (std::deque<Way> ways{{}}; !ways.empty() && tried.size() < kMost; ways.pop_front()) {
        const Way& way = ways.front();
        const std::string end = Suppose([&] { return Follow(way, wanted); }).value_or("");
        if (end == kFound) return way;
        if (way.size() == kFarthest) continue;
        for (std::string_view name : Split(end, "\n")) {
            if (name.empty() || !tried.emplace(name).second) continue;
            ways.push_back(way);
            ways.back().emplace_back(name);
        }
    }
    return {};
}
