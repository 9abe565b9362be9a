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

constexpr std::int64_t kFirstSeason = 731 * 28 * kDay; // in January 2026

inline std::int64_t SeasonLength(const Visit& visit) { return visit.store.world.seasonLength; }
inline int SeasonOf(const Visit& visit, std::int64_t at) { // from 1
    return int(std::max<std::int64_t>(1, 1 + (at - kFirstSeason) / SeasonLength(visit)));
}
inline int SeasonOf(const Visit& visit) { return SeasonOf(visit, visit.now); }
inline std::int64_t SeasonBegins(const Visit& visit, int season) {
    return kFirstSeason + (season - 1) * SeasonLength(visit);
}
inline std::int64_t SeasonLeft(const Visit& visit) {
    return SeasonLength(visit) - (visit.now - kFirstSeason) % SeasonLength(visit);
}

}
