#include "server/rules/Turns.h"

#include "engine/base/Log.h"
#include "server/rules/Belongings.h"
#include "server/rules/Friends.h"
#include "server/rules/Times.h"
#include "server/rules/UsableTime.h"

#include <ranges>

namespace game::server {

// `FriendCircle::origin` of many players at once, without reading their whole records: of them all, a request
// only changes its caller's. 0, where it was never noted, counts as one address.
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
    // Another build may hash otherwise. Then players have another origin until they come again.
    visit.Mine<FriendCircle>().origin = int(std::hash<std::string_view>()(visit.caller.from) % kOrigins);
}

// Of the requests from one address, the latest has turn 1, the earliest 2, the second latest 3, and so on.
static int TurnOf(int fromLatest, int count) {
    const int fromEarliest = count - 1 - fromLatest;
    return 1 + std::min(2 * fromLatest, 2 * fromEarliest + 1);
}

std::vector<PlayerId> InTurns(Visit& visit, const std::vector<PlayerId>& waiting, const IsKnown& isKnown) {
    struct Place {
        PlayerId player = 0;
        int turn = 0; // 0: a known player
    };
    std::map<PlayerId, int> origins = OriginsOf(visit, waiting);
    std::vector<Place> places;                 // the latest first
    std::map<int, std::vector<int>> strangers; // by origin: their indexes in `places`
    for (const PlayerId player : waiting | std::views::reverse) {
        if (!isKnown(player)) strangers[origins[player]].push_back(int(places.size()));
        places.push_back({player});
    }
    for (const auto& [origin, theirs] : strangers)
        for (int i = 0; i < int(theirs.size()); i++) places[theirs[i]].turn = TurnOf(i, int(theirs.size()));
    std::ranges::stable_sort(places, {}, &Place::turn);
    std::vector<PlayerId> players;
    for (const Place& place : places) players.push_back(place.player);
    return players;
}

PlayerId WhoMakesRoom(Visit& visit, const std::vector<PlayerId>& players, std::int64_t tooLong) {
    constexpr int kFamily = 5; // more at one address are many
    struct Leaver {
        int neighbours = 0; // how many are at the same address; 0: no more than a family
        std::int64_t seenAt = 0;
        PlayerId player = 0; // nobody
    };
    std::map<PlayerId, int> origins = OriginsOf(visit, players);
    std::map<int, int> countAt; // by origin
    for (const PlayerId player : players) countAt[origins[player]]++;
    std::vector<Leaver> leavers;
    for (const PlayerId player : players) {
        const int count = countAt[origins[player]];
        std::int64_t seenAt = visit.LastSeen(player);
        if (seenAt == 0)
            seenAt = (visit.Of<Profile>(player).lastDay + 1) * kDay; // by midnight after that day
        const bool isAway = visit.now >= seenAt + tooLong + OffSince(visit, seenAt);
        if (count > kFamily || isAway) leavers.push_back({count > kFamily ? count : 0, seenAt, player});
    }
    const auto turnOf = [](const Leaver& each) { return std::pair(-each.neighbours, each.seenAt); };
    return leavers.empty() ? 0 : std::ranges::min_element(leavers, {}, turnOf)->player;
}

}
