// The players who look for an opponent, sorted by what they want. So a new search is only compared with those
// that can suit it, however many there are.
#pragma once
#include "common/Find.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Matches.h"

namespace game::server {

struct Search {
    MatchWish wish;
    Company company; // whom the player may meet
    int requestId = 0;
    double since = 0, lastAsked = 0; // games repeat their search every few seconds
};

class Searches {
public:
    const std::map<PlayerId, Search>& All() const { return all; }
    const Search* Find(PlayerId player) const { return FindIn(all, player); } // null: doesn't search
    void Put(PlayerId player, Search search); // replaces the player's former search
    void Remove(PlayerId player);
    void RemoveOlderThan(double lastAsked);
    // Some players who suit this one, if there are any; others each time, so that all get their turn.
    std::vector<PlayerId> Suiting(PlayerId player, const MatchWish& wish, const Company& company);

private:
    // Players whose kinds differ can't meet, except at neighbouring levels, and at one address, whether or
    // not they may only meet others there.
    struct Kind {
        EMatchType type{};
        int hall = 0, cup = 0, stage = 0;
        int level = 0;       // the league on the ladder; of bets, how high they are
        std::string address; // for players who may only meet others at the same address; else empty
        auto operator<=>(const Kind&) const = default;
    };
    struct Group {
        std::set<PlayerId> players; // never empty
        PlayerId lastLookedAt = 0;  // the next search begins behind this player
    };
    static Kind KindOf(const MatchWish& wish, const Company& company);
    void AddSuiting(Group& group, PlayerId player, const MatchWish& wish, const Company& company,
                    std::vector<PlayerId>& found) const;

    std::map<PlayerId, Search> all;
    std::map<Kind, Group> groups; // of all who may meet people
};

}
