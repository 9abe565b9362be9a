#include "server/store/Allowances.h"

#include "server/store/Networks.h"

#include <algorithm>
#include <functional>

namespace game::server {

bool Allowances::Take(std::string_view address, double now, std::string_view who) {
    constexpr int kSchools = 4; // that may share the line of a campus
    if (address.empty()) return true;
    const std::string place(address), line = LineOf(place);
    if (!TakeAt(place, atOnce, now, who)) return false; // else this counts, even if the line refuses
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

// Whoever is refused waits from now on, and goes first after asking again. Say that Ann and then Bob were
// refused, and both have come back: then Ann needs one to be left, Bob two, and anybody new three.
bool Allowances::QueueUp(std::size_t who, Allowance& mine, double now) {
    constexpr double kPatience = 120; // seconds
    constexpr std::size_t kMostWaiting = 5000;
    std::vector<Waiting>& waiting = mine.waiting;
    std::erase_if(waiting, [&](const Waiting& each) { return now > each.askedAt + kPatience; });
    auto me = std::ranges::find(waiting, who, &Waiting::who);
    if (me == waiting.end()) me = waiting.insert(me, {who, now, now});
    me->askedAt = now;
    const auto endOfEarlier = me->HasComeBack() ? me : waiting.end();
    const auto before = std::count_if(waiting.begin(), endOfEarlier, std::mem_fn(&Waiting::HasComeBack));
    const bool isAllowed = mine.left >= double(before) + 1;
    if (isAllowed)
        waiting.erase(me);
    else if (waiting.size() > kMostWaiting) // who hasn't asked again, perhaps this one
        waiting.erase(std::ranges::find_if_not(waiting, &Waiting::HasComeBack));
    return isAllowed;
}

}
