// Days and seasons, the same for all players. Seconds are since 1970.
#pragma once
#include <algorithm>
#include <cstdint>

namespace game::server {

constexpr std::int64_t kDay = 24 * 3600, kSeason = 28 * kDay;

constexpr std::int64_t DayOf(std::int64_t now) { return now / kDay; }
// Whether another day has begun since the noted one. What a wrong clock has noted ahead becomes today.
constexpr bool IsOver(std::int64_t& day, std::int64_t now) {
    day = std::min(day, DayOf(now));
    return day < DayOf(now);
}
constexpr std::int64_t DayLeft(std::int64_t now) { return kDay - now % kDay; }
constexpr int SeasonOf(std::int64_t now) { return std::max(1, int(now / kSeason) - 730); } // 1: January 2026
constexpr std::int64_t SeasonLeft(std::int64_t now) { return kSeason - now % kSeason; }

}
