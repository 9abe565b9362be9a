// Times of day, and countdowns as players read them.
#pragma once
#include <cstdint>
#include <ctime>
#include <string>

namespace game::Util {

// ---- clocks. Unix seconds count from 1970-01-01 00:00 in Greenwich, local ones from the same moment on a
// clock that shows local time.
std::tm UnixTimeStampToDateTime(std::int64_t unixSeconds); // the local time; now, if there is no such time
std::string GetUnixDateString(std::int64_t unixSeconds);   // short date and time for the player to read
std::int64_t ConvertDateTimeToInt(const std::tm& clock);   // the local seconds of what a clock shows
std::int64_t GetCurrentTimeOffset();                       // the local seconds now

// ---- countdowns. SecondsToTimeString writes another format for a float than for an int: callers name the
// type, as in SecondsToTimeString(int(left)).
std::string GetShortTimeString(std::int64_t seconds); // "2d3h" in the player's language; empty for 0
std::string SecondsToTimeString(float seconds);       // the same, rounded up
std::string SecondsToTimeString(int seconds);         // "1d 2h 3m 4s" in all languages

}
