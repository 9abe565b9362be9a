#include "server/store/Absences.h"

#include <algorithm>
#include <cmath>

namespace game::server {

namespace {

// Takes an absence out of an index, if it is there.
void Drop(auto& index, const auto& key, std::int64_t number) {
    const auto found = index.find(key);
    if (found == index.end()) return;
    found->second.erase(number);
    if (found->second.empty()) index.erase(found);
}

}

void Absences::Note(std::int64_t player, const std::string& address, double now, bool isOver) {
    all[++last] = {player, address, now, isOver};
    ofPlayers[player].insert(last);
    atAddresses[address].insert(last);
}

void Absences::Remove(Number number) {
    const auto found = all.find(number); // it is there: callers have it from the list or an index
    Drop(ofPlayers, found->second.player, number);
    Drop(atAddresses, found->second.address, number);
    all.erase(found);
}

void Absences::Settle(std::int64_t player) {
    const auto* theirs = FindIn(ofPlayers, player);
    if (!theirs) return;
    const std::set<Number> numbers = *theirs; // a copy, since Remove changes the index
    for (const Number number : numbers)
        if (!all[number].isOver) Remove(number);
}

void Absences::MakeUpFor(const std::string& address) {
    const auto* numbers = FindIn(atAddresses, address);
    if (!numbers) return;
    const auto first = std::ranges::find_if(*numbers, [&](Number number) { return all[number].isOver; });
    if (first != numbers->end()) Drop(atAddresses, address, *first);
}

void Absences::Tidy(double now) {
    constexpr double kHour = 3600;
    while (!all.empty() && std::abs(now - all.begin()->second.at) > kHour) Remove(all.begin()->first);
}

}
