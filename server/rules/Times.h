// Days and seasons, the same for all players. Seconds are since 1970.
#pragma once
#include "server/store/Visit.h"

#include <algorithm>

namespace game::server {

constexpr std::int64_t kDay = 24 * 3600;

constexpr std::int64_t DayOf(std::int64_t now) { return now / kDay; }
// Whether the noted day is over. One in the future, noted by a wrong clock, is set to today.
constexpr bool IsOver(std::int64_t& day, std::int64_t now) {
    day = std::min(day, DayOf(now));
    return day < DayOf(now);
}
constexpr std::int64_t DayLeft(std::int64_t now) { return kDay - now % kDay; }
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
