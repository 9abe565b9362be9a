#include "server/core/Searches.h"

#include <bit>

namespace game::server {

Searches::Kind Searches::KindOf(const MatchWish& wish, const Company& company) {
    int level = 0;
    // A level higher for each time that the bet is doubled.
    if (wish.type == EMatchType::BigWin) level = int(std::bit_width(std::uint64_t(wish.bet)));
    if (wish.type == EMatchType::Solo) level = company.league;
    return {.type = wish.type,
            .hall = wish.hall,
            .cup = wish.cup.cup,
            .stage = int(wish.cup.stage),
            .level = level,
            .address = company.meetsElsewhere ? "" : company.address};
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
    for (const PlayerId player : old) Remove(player); // which changes `all`
}

std::vector<PlayerId> Searches::Suiting(PlayerId player, const MatchWish& wish, const Company& company) {
    std::vector<PlayerId> found;
    if (!company.meetsPeople) return found;
    const Kind own = KindOf(wish, company);
    // Those who may meet players elsewhere, and those who only meet others at this player's address.
    for (const std::string& address : std::set<std::string>{"", company.address}) {
        for (int level = own.level - 1; level <= own.level + 1; level++) {
            Kind kind = own;
            kind.address = address;
            kind.level = level;
            const auto group = groups.find(kind);
            if (group != groups.end()) AddSuiting(group->second, player, wish, company, found);
        }
    }
    return found;
}

// Looks at some players of the group, one after the other, and goes on there the next time.
void Searches::AddSuiting(Group& group, PlayerId player, const MatchWish& wish, const Company& company,
                          std::vector<PlayerId>& found) const {
    constexpr std::size_t kMostLooks = 100, kEnough = 5;
    const std::size_t looks = std::min(group.players.size(), kMostLooks);
    const std::size_t enough = found.size() + kEnough;
    for (std::size_t i = 0; i < looks && found.size() < enough; i++) {
        auto next = group.players.upper_bound(group.lastLookedAt);
        if (next == group.players.end()) next = group.players.begin();
        const PlayerId each = *next;
        group.lastLookedAt = each;
        const Search& other = all.at(each);
        if (each != player && other.wish.Suits(wish) && other.company.Suits(company, wish.type))
            found.push_back(each);
    }
}

}
