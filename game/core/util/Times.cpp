/*
 * Converts Unix seconds to local clock times, and seconds left to text. The clock functions build
 * on one another: GetCurrentTimeOffset breaks the present down to local time, then counts that as
 * seconds. Both countdown formats start from SplitTime and differ in which units they show.
 */
#include "game/core/util/Times.h"

#include "engine/base/Clock.h"
#include "engine/base/Culture.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "game/core/util/LocalizeKey.h"

namespace game::Util {

// ---- clocks

std::tm UnixTimeStampToDateTime(std::int64_t unixSeconds) {
    std::tm local{};
    const std::time_t time = unixSeconds, now = engine::Clock::WallSeconds();
    if (localtime_r(&time, &local)) return local;
    engine::LogError("Convert unix time stamp error ", unixSeconds);
    // The present stands in for a time that can't be converted, so callers get a usable date.
    localtime_r(&now, &local);
    return local;
}

std::string GetUnixDateString(std::int64_t unixSeconds) {
    return engine::Culture::DateAndTime(unixSeconds, engine::Localization::LanguageCode());
}

// timegm takes the fields as UTC, so 08:00 on 1970-01-01 gives 28800 in whatever zone the player
// is. It may also normalise the fields, hence the copy.
std::int64_t ConvertDateTimeToInt(const std::tm& clock) {
    std::tm copy = clock;
    return timegm(&copy);
}

std::int64_t GetCurrentTimeOffset() {
    return ConvertDateTimeToInt(UnixTimeStampToDateTime(engine::Clock::WallSeconds()));
}

// ---- countdowns

namespace {

struct TimeParts {
    std::int64_t days;
    int hours, minutes, seconds;
};

// Time below 0 counts as 0. For example, 93784 seconds are 1 day, 2 hours, 3 minutes and 4
// seconds.
TimeParts SplitTime(std::int64_t seconds) {
    seconds = std::max<std::int64_t>(seconds, 0);
    return {seconds / 86400, int(seconds / 3600 % 24), int(seconds / 60 % 60), int(seconds % 60)};
}

}

std::string GetShortTimeString(std::int64_t seconds) {
    const TimeParts time = SplitTime(seconds);
    struct Unit {
        std::int64_t count;
        const std::string& name;
        std::string Text() const { return count > 0 ? std::to_string(count) + name : ""; }
    };
    const std::array<Unit, 4> units{{{time.days, LocalizeKey::day()},
                                     {time.hours, LocalizeKey::hour()},
                                     {time.minutes, LocalizeKey::minute()},
                                     {time.seconds, LocalizeKey::second()}}};
    // Shows the largest unit that isn't 0 and the one after it, which Text leaves out at 0: 7384
    // seconds give 2 hours and 3 minutes, 7205 just 2 hours.
    for (std::size_t i = 0; i < units.size(); i++) {
        if (units[i].count == 0) continue;
        const bool isSmallest = i + 1 == units.size();
        return isSmallest ? units[i].Text() : units[i].Text() + units[i + 1].Text();
    }
    return "";
}

// Rounding up keeps a last fraction visible: 0.2 reads as 1 second, not as an empty text.
std::string SecondsToTimeString(float seconds) {
    return GetShortTimeString(std::int64_t(std::ceil(seconds)));
}

std::string SecondsToTimeString(int seconds) {
    const TimeParts time = SplitTime(seconds);
    std::string text;
    if (time.days) text += engine::Concat(time.days, "d ");
    // Once a larger unit is written, the smaller ones follow even at 0: 3605 gives "1h 0m 5s".
    if (!text.empty() || time.hours) text += engine::Concat(time.hours, "h ");
    if (!text.empty() || time.minutes) text += engine::Concat(time.minutes, "m ");
    return text + engine::Concat(time.seconds, "s");
}

}
