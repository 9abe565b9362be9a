// The rooms of a league, in each of which ten players have a seat for a season: rows of the table `league`.
// It keeps each seat's rating, since places are asked for long after the season's end.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

constexpr int kSeats = 10; // in a room

struct Seat {
    int season = 0, level = 0, room = 0;
};
std::optional<Seat> LatestSeat(Visit& visit, PlayerId player, int season); // in this season or an earlier one
std::optional<Seat> SeatIn(Visit& visit, PlayerId player, int season);     // in this very season
int FreeRoom(Visit& visit, int season, int level);                         // where the next newcomer sits
// Notes the rating for this season. The player gets a seat if there is none yet in this league.
void SaveSeat(Visit& visit, PlayerId player, int level, int rating);

struct Standing { // of one who sits in a room
    PlayerId player = 0;
    std::int64_t points = 0, at = 0; // the rating, and when it was reached
};
// Of all in the room, the best first. Of two with the same rating, whoever has reached it earlier.
std::vector<Standing> StandingsOf(Visit& visit, const Seat& seat);
int PlaceOf(const std::vector<Standing>& standings, PlayerId player); // from 1; 0: none

// Others find their place in a room by what it was like at the end. So the player's rooms are kept until all
// in them know theirs, and for a season after that.
void ForgetRooms(Visit& visit, PlayerId player,
                 const std::function<bool(PlayerId, int season)>& isPlaceKnown);

}
