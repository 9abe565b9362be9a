#include "server/rules/LeagueRooms.h"

#include "server/rules/Companions.h"
#include "server/rules/Times.h"

namespace game::server {

// ---- seats

std::optional<Seat> LatestSeat(Visit& visit, PlayerId player, int season) {
    const auto seats =
        visit.store.database.Rows("SELECT season, level, room FROM league"
                                  " WHERE player = ? AND season <= ? ORDER BY season DESC LIMIT 1",
                                  {player, season});
    if (seats.empty()) return {};
    return Seat{int(seats[0][0]), int(seats[0][1]), int(seats[0][2])};
}

std::optional<Seat> SeatIn(Visit& visit, PlayerId player, int season) {
    const std::optional<Seat> latest = LatestSeat(visit, player, season);
    return latest && latest->season == season ? latest : std::nullopt;
}

int FreeRoom(Visit& visit, int season, int level) {
    Database& database = visit.store.database;
    const int newest =
        int(database
                .Number("SELECT coalesce(max(room), 0) FROM league WHERE season = ? AND level = ?",
                        {season, level})
                .value());
    const auto taken = database.Number(
        "SELECT count(*) FROM league WHERE season = ? AND level = ? AND room = ?", {season, level, newest});
    return taken < kSeats ? newest : newest + 1;
}

void SaveSeat(Visit& visit, PlayerId player, int level, int rating) {
    const int season = SeasonOf(visit);
    const std::optional<Seat> seat = SeatIn(visit, player, season);
    Database& database = visit.store.database;
    if (seat && seat->level == level)
        database.Run("UPDATE league SET points = ?1, at = ?2"
                     " WHERE player = ?3 AND season = ?4 AND points != ?1",
                     {rating, visit.now, player, season});
    else
        database.Run("INSERT OR REPLACE INTO league (player, season, level, room, points, at)"
                     " VALUES (?, ?, ?, ?, ?, ?)",
                     {player, season, level, FreeRoom(visit, season, level), rating, visit.now});
}

// ---- rooms

static void AddCompanions(Visit& visit, const Seat& seat, std::vector<Standing>& standings) {
    const std::vector<PlayerId> all = CompanionsIn(visit, seat.level);
    const std::int64_t begins = SeasonBegins(visit, seat.season);
    const std::int64_t at = std::min(visit.now, SeasonBegins(visit, seat.season + 1));
    for (std::size_t i = 0; i < all.size() && standings.size() < kSeats; i++) {
        const PlayerId player = all[(i + std::size_t(seat.room)) % all.size()]; // others in each room
        standings.push_back({player, RatingAt(visit, player, at), begins});
    }
}

std::vector<Standing> StandingsOf(Visit& visit, const Seat& seat) {
    std::vector<Standing> standings;
    for (const auto& row : visit.store.database.Rows("SELECT player, points, at FROM league"
                                                     " WHERE season = ? AND level = ? AND room = ?",
                                                     {seat.season, seat.level, seat.room}))
        standings.push_back({row[0], row[1], row[2]});
    AddCompanions(visit, seat, standings);
    std::ranges::sort(standings, {},
                      [](const Standing& each) { return std::tuple(-each.points, each.at, each.player); });
    return standings;
}

int PlaceOf(const std::vector<Standing>& standings, PlayerId player) {
    const auto mine = std::ranges::find(standings, player, &Standing::player);
    return mine == standings.end() ? 0 : int(mine - standings.begin()) + 1;
}

void ForgetRooms(Visit& visit, PlayerId player,
                 const std::function<bool(PlayerId, int season)>& isPlaceKnown) {
    Database& database = visit.store.database;
    for (const auto& room :
         database.Rows("SELECT season, level, room FROM league WHERE player = ? AND season < ?",
                       {player, SeasonOf(visit) - 1})) {
        const auto seats =
            database.Rows("SELECT player FROM league WHERE season = ? AND level = ? AND room = ?",
                          {room[0], room[1], room[2]});
        if (std::ranges::all_of(seats, [&](const auto& seat) { return isPlaceKnown(seat[0], int(room[0])); }))
            database.Run("DELETE FROM league WHERE season = ? AND level = ? AND room = ?",
                         {room[0], room[1], room[2]});
    }
}

}
