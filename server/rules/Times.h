// Days and seasons, the same for all players of a server. Seconds are since 1970.
#pragma once
#include "server/store/Visit.h"

#include <algorithm>

namespace game::server {

constexpr std::int64_t kDay = 24 * 3600;

constexpr std::int64_t DayOf(std::int64_t onTheClock) { return onTheClock / kDay; }
constexpr std::int64_t DayLeft(std::int64_t onTheClock) { return kDay - onTheClock % kDay; }
// Rules ask these, as the clock may be that of the players' home.
inline std::int64_t OnTheClock(const Visit& visit, std::int64_t at) {
    return at + (visit.store.world.aheadOfUtc ? visit.store.world.aheadOfUtc(at) : 0);
}
inline std::int64_t DayOf(const Visit& visit, std::int64_t at) { return DayOf(OnTheClock(visit, at)); }
inline std::int64_t Today(const Visit& visit) { return DayOf(visit, visit.now); }
inline std::int64_t DayLeft(const Visit& visit) { return DayLeft(OnTheClock(visit, visit.now)); }
// Whether the noted day is over. One in the future, noted by a wrong clock, is set to today.
inline bool IsOver(std::int64_t& day, const Visit& visit) {
    day = std::min(day, Today(visit));
    return day < Today(visit);
}
constexpr std::int64_t kWeekSeconds = 7 * kDay; // from Thursday on

// Their numbers only ever grow, also when the server is started with seasons of another length.
int SeasonOf(const Visit& visit, std::int64_t at); // from 1
inline int SeasonOf(const Visit& visit) { return SeasonOf(visit, visit.now); }
std::int64_t SeasonBegins(const Visit& visit, int season);
inline std::int64_t SeasonLength(const Visit& visit) {
    return SeasonBegins(visit, SeasonOf(visit) + 1) - SeasonBegins(visit, SeasonOf(visit));
}
inline std::int64_t SeasonLeft(const Visit& visit) {
    return SeasonBegins(visit, SeasonOf(visit) + 1) - visit.now;
}
void NoteSeasonLength(Store& store); // at each start, and when a wrong clock has been set

// Each season pays a player once, in their order. `last` is the latest that has; `paid` has the others too,
// in case that the clock was wrong.
bool HasPaid(const Visit& visit, int season, int& last, const std::vector<int>& paid);
void NotePaid(int season, int& last, std::vector<int>& paid);

}
