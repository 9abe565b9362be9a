#include "server/store/Allowances.h"

#include <algorithm>

namespace game::server {

double Allowances::LeftOf(const Allowance& each, double now) const {
    return std::min(atOnce, each.left + (now - each.since) / secondsEach);
}

bool Allowances::Take(std::string_view address, double now) {
    constexpr std::size_t kMostAddresses = 10'000;
    if (address.empty()) return true;
    if (all.size() >= kMostAddresses)
        std::erase_if(all, [&](const auto& entry) { return LeftOf(entry.second, now) >= atOnce; });
    Allowance& mine = all.try_emplace(std::string(address), Allowance{atOnce, now}).first->second;
    mine = {LeftOf(mine, now), now};
    if (mine.left < 1) return false;
    mine.left--;
    return true;
}

}
