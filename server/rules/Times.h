// Days and seasons, which begin at the same time for all players of a server. All times and lengths are in
// seconds, times since 1970. Rules ask with their Visit, whose `now` is the time.
#pragma once
#include "server/store/Visit.h"

#include <algorithm>

namespace game::server {

constexpr std::int64_t kDay = 24 * 3600;
constexpr std::int64_t kWeekSeconds = 7 * kDay; // weeks begin on Thursday, as 1970 did

// ---- days

// Days may begin by the clock of the players' home instead of UTC: this is the time that it shows.
inline std::int64_t OnTheClock(const Visit& visit, std::int64_t at) {
    return at + (visit.store.world.aheadOfUtc ? visit.store.world.aheadOfUtc(at) : 0);
}
constexpr std::int64_t ClockDay(std::int64_t onTheClock) { return onTheClock / kDay; } // counted from 1970
constexpr std::int64_t ClockDayLeft(std::int64_t onTheClock) { return kDay - onTheClock % kDay; }
inline std::int64_t DayOf(const Visit& visit, std::int64_t at) { return ClockDay(OnTheClock(visit, at)); }
inline std::int64_t DayLeft(const Visit& visit) { return ClockDayLeft(OnTheClock(visit, visit.now)); }
inline std::int64_t Today(const Visit& visit) { return DayOf(visit, visit.now); }
// How long players may have played since then. If a clock was wrong, that isn't known: a day.
inline double SecondsSince(const Visit& visit, std::int64_t at) {
    return double(visit.now < at ? kDay : visit.now - at);
}
// Seconds until then, for whatever waits for `longest` at most. If more are left, a clock was wrong: then 0.
inline std::int64_t WaitLeft(const Visit& visit, std::int64_t at, std::int64_t longest) {
    const std::int64_t left = at - visit.now;
    return left > 0 && left <= longest ? left : 0;
}
// Whether `day` is before today. One in the future, by a wrong clock, becomes today, so that nobody waits.
inline bool CorrectAndTellIfOver(std::int64_t& day, const Visit& visit) {
    day = std::min(day, Today(visit));
    return day < Today(visit);
}

// ---- seasons, numbered from 1

// The numbers only ever grow, also when the server is started with seasons of another length.
int SeasonOf(const Visit& visit, std::int64_t at);
inline int SeasonOf(const Visit& visit) { return SeasonOf(visit, visit.now); }
std::int64_t SeasonBegins(const Visit& visit, int season);
inline std::int64_t SeasonLength(const Visit& visit) {
    return SeasonBegins(visit, SeasonOf(visit) + 1) - SeasonBegins(visit, SeasonOf(visit));
}
inline std::int64_t SeasonLeft(const Visit& visit) {
    return SeasonBegins(visit, SeasonOf(visit) + 1) - visit.now;
}
// From now on, seasons are as long as the server was started with, which is never 0. Needed at each start,
// before all others here, and when a wrong clock has been set.
void NoteSeasonLength(Store& store);

// Each season pays a player once. Records note the latest one that has, as `last`, and the latest twenty in
// `paid`: by a wrong clock, some may pay too early. Then `last` is set back, and only `paid` tells.
bool CorrectAndTellIfPaid(const Visit& visit, int season, int& last, const std::vector<int>& paid);
void NotePaid(int season, int& last, std::vector<int>& paid);

}
