#include "server/rules/UsableTime.h"

namespace game::server {

namespace {

constexpr std::int64_t kBetween = 600; // seconds between two counts

struct TimeOff {
    std::int64_t until = 0, seconds = 0;
    FIELDS(until, seconds)
};
struct TimeCount {
    static constexpr const char* kTopic = "usable time";
    std::int64_t usable = 0, countedAt = 0;
    std::vector<TimeOff> off; // the latest last
    FIELDS(usable, countedAt, off)

    // If it is more, the server was off, or its clock has been set.
    bool Counts(std::int64_t passed) const { return passed > 0 && passed < 2 * kBetween; }
};

}

std::int64_t UsableTime(Visit& visit) {
    const TimeCount& count = visit.Of<TimeCount>(0);
    if (visit.store.IsOwnServer() || !count.countedAt) return visit.now;
    const std::int64_t passed = visit.now - count.countedAt;
    return count.usable + (count.Counts(passed) ? passed : 0);
}

std::int64_t OffSince(Visit& visit, std::int64_t at) {
    std::int64_t seconds = 0;
    for (const TimeOff& off : visit.Of<TimeCount>(0).off)
        if (off.until > at && off.until <= visit.now) seconds += std::min(off.seconds, off.until - at);
    return seconds;
}

void CountUsableTime(Store& store) {
    constexpr std::size_t kMost = 20;
    Visit visit(store, {});
    TimeCount& count = visit.Of<TimeCount>(0);
    const std::int64_t passed = visit.now - count.countedAt;
    if (count.countedAt ? passed >= 0 && passed < kBetween : visit.now < kFirstSeason) return;
    Transaction change(store.database);
    const std::int64_t usable = UsableTime(visit);
    if (count.countedAt && passed > 0 && !count.Counts(passed)) count.off.push_back({visit.now, passed});
    if (count.off.size() > kMost) count.off.erase(count.off.begin());
    count.usable = usable;
    count.countedAt = visit.now;
    visit.Save();
    change.Commit();
}

}
