#include "server/store/Allowances.h"

#include "server/store/Networks.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace game::server {

double Allowances::LeftOf(const Allowance& each, double now) const {
    return std::min(each.most, each.left + (now - each.since) / secondsEach);
}

bool Allowances::Waiting::HasComeBack() const {
    constexpr double kSoonest = 1; // a request that arrives twice hasn't waited
    return askedAt >= since + kSoonest;
}

// A place is kept for each who has come back earlier. Whoever has no turn waits from now on.
bool Allowances::IsTurnOf(std::size_t who, Allowance& mine, double now) {
    constexpr double kPatience = 120;
    constexpr std::size_t kMostWaiting = 5000;
    std::vector<Waiting>& waiting = mine.waiting;
    std::erase_if(waiting, [&](const Waiting& each) { return std::abs(now - each.askedAt) > kPatience; });
    auto me = std::ranges::find(waiting, who, &Waiting::who);
    if (me != waiting.end()) me->askedAt = now;
    const bool isBack = me != waiting.end() && me->HasComeBack();
    const auto before = std::count_if(waiting.begin(), isBack ? me : waiting.end(),
                                      [](const Waiting& each) { return each.HasComeBack(); });
    if (mine.left >= double(before) + 1) {
        if (me != waiting.end()) waiting.erase(me);
        return true;
    }
    if (me != waiting.end()) return false;
    if (waiting.size() >= kMostWaiting) {
        const auto first = std::ranges::find_if_not(waiting, &Waiting::HasComeBack);
        if (first == waiting.end()) return false;
        waiting.erase(first);
    }
    waiting.push_back({who, now, now});
    return false;
}

bool Allowances::Take(std::string_view address, double now, std::string_view who) {
    constexpr int kSchools = 4; // of a campus
    if (address.empty()) return true;
    const std::string place(address), line = LineOf(place);
    return TakeAt(place, atOnce, now, who) && (line == place || TakeAt(line, kSchools * atOnce, now, who));
}

bool Allowances::TakeAt(const std::string& place, double most, double now, std::string_view who) {
    constexpr std::size_t kMostPlaces = 10'000;
    if (all.size() >= kMostPlaces)
        std::erase_if(all, [&](const auto& entry) { return LeftOf(entry.second, now) >= entry.second.most; });
    Allowance& mine = all.try_emplace(place, Allowance{.most = most, .since = now}).first->second;
    mine.left = LeftOf(mine, now);
    mine.since = now;
    if (who.empty() ? mine.left < 1 : !IsTurnOf(std::hash<std::string_view>()(who), mine, now)) return false;
    mine.left--;
    return true;
}

}
