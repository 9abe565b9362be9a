#include "server/rules/Times.h"

#include "engine/base/Guard.h"

namespace game::server {

namespace {

// Of all lengths that seasons have had (Seasons.h): the last whose field isn't above the value, or else the
// first.
template <class T> const AlikeSeasons& LastUpTo(const Visit& visit, T value, T AlikeSeasons::* field) {
    const auto& all = visit.store.seasons; // in their order
    if (all.empty()) throw engine::Fault("Nobody has called NoteSeasonLength");
    const auto next = std::ranges::upper_bound(all, value, {}, field);
    return next == all.begin() ? *next : *std::prev(next);
}

// The present season gets the new length. If it has lasted longer already, the next one begins now.
AlikeSeasons SeasonsFromNowOn(const Visit& visit, std::int64_t length) {
    const int season = SeasonOf(visit);
    const std::int64_t begins = SeasonBegins(visit, season);
    if (begins + length > visit.now) return {season, begins, length};
    return {season + 1, visit.now, length};
}

}

int SeasonOf(const Visit& visit, std::int64_t at) {
    const AlikeSeasons& then = LastUpTo(visit, at, &AlikeSeasons::begins);
    return then.first + int(std::max<std::int64_t>(0, (at - then.begins) / then.length));
}

std::int64_t SeasonBegins(const Visit& visit, int season) {
    const AlikeSeasons& then = LastUpTo(visit, season, &AlikeSeasons::first);
    return then.begins + (season - then.first) * then.length;
}

void NoteSeasonLength(Store& store) {
    OwnVisit visit(store);
    auto& all = visit.Mine<Seasons>().all;
    if (all.empty()) all = {{1, kFirstSeason, kUsualSeason}};
    store.seasons = all;
    const bool isClockWrong = visit.now < kFirstSeason;
    if (SeasonLength(visit) != store.world.seasonLength && !isClockWrong) {
        const AlikeSeasons next = SeasonsFromNowOn(visit, store.world.seasonLength);
        std::erase_if(all, [&](const AlikeSeasons& each) { return each.first >= next.first; });
        all.push_back(next);
        store.seasons = all;
    }
    visit.Commit();
}

bool CorrectAndTellIfPaid(const Visit& visit, int season, int& last, const std::vector<int>& paid) {
    // A season that isn't over can only have paid by a wrong clock. Those before it may still be due.
    last = std::min(last, SeasonOf(visit) - 1);
    return season <= last || std::ranges::count(paid, season);
}

void NotePaid(int season, int& last, std::vector<int>& paid) {
    constexpr std::size_t kMost = 20;
    if (paid.size() == kMost) paid.erase(paid.begin());
    paid.push_back(season);
    last = season; // it was earlier: else the season would have counted as paid
}

}
