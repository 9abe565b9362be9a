#include "server/rules/Turns.h"

#include "engine/base/Log.h"
#include "server/rules/Belongings.h"
#include "server/rules/Friends.h"
#include "server/rules/Times.h"
#include "server/rules/UsableTime.h"

#include <ranges>

namespace game::server {

// Of many players at once, without reading their whole records.
static std::map<PlayerId, int> OriginsOf(Visit& visit, const std::vector<PlayerId>& players) {
    std::string list = "0";
    for (const PlayerId player : players) list += engine::Concat(',', player);
    const std::string sql =
        engine::Concat("SELECT player, json_extract(record, '$.origin') FROM state WHERE topic = 'friends'"
                       " AND player IN (",
                       list, ')');
    std::map<PlayerId, int> origins;
    for (const auto& row : visit.store.database.Rows(sql.c_str())) origins[row[0]] = int(row[1]);
    origins[visit.me] = visit.Mine<FriendCircle>().origin; // perhaps not saved yet
    return origins;
}

void NoteOrigin(Visit& visit) {
    constexpr std::size_t kOrigins = 1 << 16; // so few that nobody can tell the address
    visit.Mine<FriendCircle>().origin = int(std::hash<std::string_view>()(visit.caller.from) % kOrigins);
}

std::vector<PlayerId> InTurns(Visit& visit, const std::vector<PlayerId>& waiting, const IsKnown& isKnown) {
    struct Place {
        int turn = 0; // 0: a known player
        PlayerId player = 0;
    };
    std::map<PlayerId, int> origins = OriginsOf(visit, waiting);
    std::vector<Place> places;                         // the latest first
    std::map<int, std::vector<std::size_t>> strangers; // their indexes in `places`, by origin
    for (const PlayerId player : waiting | std::views::reverse) {
        if (!isKnown(player)) strangers[origins[player]].push_back(places.size());
        places.push_back({.player = player});
    }
    for (const auto& [origin, neighbours] : strangers) {
        const int last = int(neighbours.size()) - 1;
        for (int i = 0; i <= last; i++) { // the latest has turn 1, the earliest 2, the second latest 3
            const int fromLatest = 2 * i, fromEarliest = 2 * (last - i) + 1;
            places[neighbours[std::size_t(i)]].turn = 1 + std::min(fromLatest, fromEarliest);
        }
    }
    std::ranges::stable_sort(places, {}, &Place::turn);
    std::vector<PlayerId> players;
    for (const Place& place : places) players.push_back(place.player);
    return players;
}

PlayerId WhoMakesRoom(Visit& visit, const std::vector<PlayerId>& players, std::int64_t tooLong) {
    constexpr int kFamily = 5; // more than that at one address are many
    std::map<PlayerId, int> origins = OriginsOf(visit, players);
    std::map<int, int> countAt; // by origin
    for (const PlayerId player : players) countAt[origins[player]]++;
    std::pair<int, std::int64_t> first; // the place in turn of `gone`
    PlayerId gone = 0;
    for (const PlayerId player : players) {
        const int count = countAt[origins[player]];
        const int neighbours = count > kFamily ? count : 0;
        std::int64_t seenAt = visit.LastSeen(player);
        if (seenAt == 0) seenAt = (visit.Of<Profile>(player).lastDay + 1) * kDay; // not lately: by the day
        const bool isAway = visit.now >= seenAt + tooLong + OffSince(visit, seenAt);
        if (neighbours == 0 && !isAway) continue;
        const std::pair turn(-neighbours, seenAt);
        if (!gone || turn < first) {
            first = turn;
            gone = player;
        }
    }
    return gone;
}

}
