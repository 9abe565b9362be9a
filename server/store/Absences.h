// Who has let other players wait in vain in the last hour, and from where. Searches ask it all the time, so
// that it counts fast, however many there are.
#pragma once
#include <cstdint>
#include <map>
#include <set>
#include <string>

namespace game::server {

class Absences {
public:
    // `isOver`: false for a match that may still prove otherwise.
    void Note(std::int64_t player, const std::string& address, double now, bool isOver);
    void Settle(std::int64_t player);           // such a match has ended
    void MakeUpFor(const std::string& address); // for one there; the player's own count stays
    void Tidy(double now);
    void Clear() { *this = {}; }

    std::size_t Of(std::int64_t player) const { return CountOf(ofPlayers, player); }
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
        const auto found = index.find(key);
        return found == index.end() ? 0 : found->second.size();
    }
    void Remove(Number number);

    std::map<Number, Absence> all;
    Index<std::int64_t> ofPlayers;
    Index<std::string> atAddresses; // that nobody there has made up for
    Number last = 0;
};

}
