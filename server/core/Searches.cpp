#include "server/core/Searches.h"

#include <bit>

namespace game::server {

Searches::Kind Searches::KindOf(const MatchWish& wish, const Company& company) {
    int level = 0;
    if (wish.type == EMatchType::BigWin) level = int(std::bit_width(std::uint64_t(wish.bet)));
    if (wish.type == EMatchType::Solo) level = company.league;
    return {.type = wish.type,
            .hall = wish.hall,
            .cup = wish.cup.cup,
            .stage = int(wish.cup.stage),
            .level = level,
            .address = company.meetsElsewhere ? "" : company.address};
}

const Search* Searches::Find(PlayerId player) const {
    const auto found = all.find(player);
    return found == all.end() ? nullptr : &found->second;
}

void Searches::Put(PlayerId player, Search search) {
    Remove(player);
    if (search.company.meetsPeople) groups[KindOf(search.wish, search.company)].players.insert(player);
    all[player] = std::move(search);
}

void Searches::Remove(PlayerId player) {
    const auto found = all.find(player);
    if (found == all.end()) return;
    const auto group = groups.find(KindOf(found->second.wish, found->second.company));
    if (group != groups.end()) {
        group->second.players.erase(player);
        if (group->second.players.empty()) groups.erase(group);
    }
    all.erase(found);
}

void Searches::RemoveOlderThan(double lastAsked) {
    std::vector<PlayerId> old;
    for (const auto& [player, search] : all)
        if (search.lastAsked < lastAsked) old.push_back(player);
    for (const PlayerId player : old) Remove(player);
}

std::vector<PlayerId> Searches::Suiting(PlayerId player, const MatchWish& wish, const Company& company) {
    constexpr std::size_t kMostLooks = 100, kEnough = 5; // in each group
    std::vector<PlayerId> found;
    if (!company.meetsPeople) return found;
    Kind kind = KindOf(wish, company);
    const int level = kind.level;
    for (const std::string& address : std::set<std::string>{"", company.address})
        for (kind.level = level - 1; kind.level <= level + 1; kind.level++) {
            kind.address = address;
            const auto group = groups.find(kind);
            if (group == groups.end()) continue;
            auto& [players, lookedAt] = group->second;
            std::size_t enough = found.size() + kEnough;
            for (std::size_t looks = std::min(players.size(), kMostLooks); looks > 0 && found.size() < enough;
                 looks--) {
                auto next = players.upper_bound(lookedAt);
                if (next == players.end()) next = players.begin();
                lookedAt = *next;
                const Search& other = all.at(lookedAt);
                if (lookedAt != player && other.wish.Suits(wish) && other.company.Suits(company, wish.type))
                    found.push_back(lookedAt);
            }
        }
    return found;
}

}
