#include "server/store/Allowances.h"

#include "server/store/Networks.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace game::server {

bool Allowances::Take(std::string_view address, double now, std::string_view who) {
    constexpr int kSchools = 4; // that may share the line of a campus
    if (address.empty()) return true;
    const std::string place(address), line = LineOf(place);
    if (!TakeAt(place, atOnce, now, who)) return false;
    return line == place || TakeAt(line, kSchools * atOnce, now, who);
}

bool Allowances::TakeAt(const std::string& place, double most, double now, std::string_view who) {
    constexpr std::size_t kMostPlaces = 10'000;
    if (all.size() >= kMostPlaces) // a full allowance is as good as a new one
        std::erase_if(all, [&](const auto& entry) { return LeftOf(entry.second, now) >= entry.second.most; });
    Allowance& mine = all.try_emplace(place, Allowance{.most = most, .since = now}).first->second;
    mine.left = LeftOf(mine, now);
    mine.since = now;
    const bool isAllowed =
        who.empty() ? mine.left >= 1 : QueueUp(std::hash<std::string_view>()(who), mine, now);
    if (!isAllowed) return false;
    mine.left--;
    return true;
}

double Allowances::LeftOf(const Allowance& each, double now) const {
    return std::min(each.most, each.left + (now - each.since) / secondsEach);
}

// ---- who was refused, and comes back

bool Allowances::Waiting::HasComeBack() const {
    constexpr double kSoonest = 1; // seconds; a request that arrives twice hasn't waited
    return askedAt >= since + kSoonest;
}

// Whether enough is left for this one and all who came earlier and have asked again since. Who is refused
// waits from now on.
bool Allowances::QueueUp(std::size_t who, Allowance& mine, double now) {
    constexpr double kPatience = 120; // seconds
    constexpr std::size_t kMostWaiting = 5000;
    std::vector<Waiting>& waiting = mine.waiting;
    std::erase_if(waiting, [&](const Waiting& each) { return std::abs(now - each.askedAt) > kPatience; });
    const auto me = std::ranges::find(waiting, who, &Waiting::who);
    const bool isKnown = me != waiting.end();
    if (isKnown) me->askedAt = now;
    const auto endOfEarlier = isKnown && me->HasComeBack() ? me : waiting.end();
    const auto before = std::count_if(waiting.begin(), endOfEarlier, std::mem_fn(&Waiting::HasComeBack));
    if (mine.left >= double(before) + 1) {
        if (isKnown) waiting.erase(me);
        return true;
    }
    if (isKnown) return false;
    if (waiting.size() >= kMostWaiting) { // somebody goes who hasn't asked again
        const auto first = std::ranges::find_if_not(waiting, &Waiting::HasComeBack);
        if (first == waiting.end()) return false;
        waiting.erase(first);
    }
    waiting.push_back({who, now, now});
    return false;
}

}
