// Who looks for an opponent, kept by what they want, so that nobody has to look at all of them.
#pragma once
#include "server/rules/Matches.h"

namespace game::server {

struct Search {
    MatchWish wish;
    Company company;
    int requestId = 0;
    double since = 0, lastAsked = 0;
};

class Searches {
public:
    const std::map<PlayerId, Search>& All() const { return all; }
    const Search* Find(PlayerId player) const;
    void Put(PlayerId player, Search search);
    void Remove(PlayerId player);
    void RemoveOlderThan(double lastAsked);
    // Some who suit, if there are any; others each time.
    std::vector<PlayerId> Suiting(PlayerId player, const MatchWish& wish, const Company& company);

private:
    struct Kind { // those who can't meet differ here
        EMatchType type{};
        int hall = 0, cup = 0, stage = 0;
        int level = 0;       // of ladder or bet; neighbours may meet
        std::string address; // of those who only meet others there
        auto operator<=>(const Kind&) const = default;
    };
    struct Group {
        std::set<PlayerId> players;
        PlayerId lookedAt = 0; // the last one
    };
    static Kind KindOf(const MatchWish& wish, const Company& company);

    std::map<PlayerId, Search> all;
    std::map<Kind, Group> groups;
};

}
