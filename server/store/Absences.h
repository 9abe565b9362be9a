// Who has let other players wait in vain in the last hour, and at which address: they meet fewer others for a
// while. Searches for opponents ask this all the time, so it keeps an index of both.
#pragma once
#include "common/Find.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>

namespace game::server {

class Absences {
public:
    // `isOver`: false while the match goes on, which counts as an absence until it has ended.
    void Note(std::int64_t player, const std::string& address, double now, bool isOver = true);
    void Settle(std::int64_t player); // when a match has ended: forgets what was noted as not over
    // One absence no longer counts for the address, but still for its player.
    void MakeUpFor(const std::string& address);
    void Tidy(double now); // forgets what is an hour old
    void Clear() { *this = {}; }

    std::size_t Of(std::int64_t player) const { return CountOf(ofPlayers, player); } // how many
    std::size_t At(const std::string& address) const { return CountOf(atAddresses, address); }

private:
    using Number = std::int64_t; // the latest has the highest
    struct Absence {
        std::int64_t player = 0;
        std::string address;
        double at = 0;
        bool isOver = true;
    };
    template <class Key> using Index = std::map<Key, std::set<Number>>;
    template <class Key> static std::size_t CountOf(const Index<Key>& index, const Key& key) {
        const auto* found = FindIn(index, key);
        return found ? found->size() : 0;
    }
    void Remove(Number number);

    std::map<Number, Absence> all;
    Index<std::int64_t> ofPlayers;
    Index<std::string> atAddresses; // without those that were made up for
    Number last = 0;
};

}
