#include "server/rules/UsableTime.h"

namespace game::server {

namespace {

constexpr std::int64_t kSecondsBetweenCounts = 600;

struct TimeOff { // in which the server was off
    std::int64_t until = 0, seconds = 0;
    FIELDS(until, seconds)
};
struct TimeCount { // a record of player 0, who is nobody
    static constexpr const char* kTopic = "usable time";
    std::int64_t usable = 0;    // seconds, when they were last counted
    std::int64_t countedAt = 0; // when that was; 0: never
    std::vector<TimeOff> off;   // the latest last
    FIELDS(usable, countedAt, off)
};

// Whether the server was on for this time since the last count. Else it was off, or its clock has been set.
bool WasOnFor(std::int64_t seconds) { return seconds > 0 && seconds < 2 * kSecondsBetweenCounts; }

}

std::int64_t UsableTime(Visit& visit) {
    const TimeCount& count = visit.Of<TimeCount>(0);
    // A player's own server runs while they play, and one that never counted was never off.
    if (visit.store.IsOwnServer() || !count.countedAt) return visit.now;
    const std::int64_t passed = visit.now - count.countedAt;
    return count.usable + (WasOnFor(passed) ? passed : 0);
}

std::int64_t OffSince(Visit& visit, std::int64_t at) {
    std::int64_t seconds = 0;
    for (const TimeOff& off : visit.Of<TimeCount>(0).off)
        if (off.until > at && off.until <= visit.now) seconds += std::min(off.seconds, off.until - at);
    return seconds;
}

void CountUsableTime(Store& store) {
    constexpr std::size_t kMostOff = 20;
    Visit visit(store, {});
    TimeCount& count = visit.Of<TimeCount>(0);
    const std::int64_t passed = visit.now - count.countedAt;
    const bool isFirst = count.countedAt == 0;
    if (isFirst && visit.now < kFirstSeason) return; // the clock is wrong
    if (!isFirst) {
        if (passed >= 0 && passed < kSecondsBetweenCounts) return; // not yet
        if (passed > 0 && !WasOnFor(passed)) count.off.push_back({visit.now, passed});
        if (count.off.size() > kMostOff) count.off.erase(count.off.begin());
    }
    Transaction change(store.database);
    count.usable = UsableTime(visit); // reads `countedAt`
    count.countedAt = visit.now;
    visit.Save();
    change.Commit();
}

}
