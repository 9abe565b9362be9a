#include "server/rules/Times.h"

#include "engine/base/Log.h"

namespace game::server {

namespace {

template <class T> const AlikeSeasons& LastUpTo(const Visit& visit, T value, T AlikeSeasons::* field) {
    const auto& all = visit.store.seasons;
    const auto next = std::ranges::upper_bound(all, value, {}, field);
    return next == all.begin() ? *next : *std::prev(next);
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

// The season that goes on gets the new length. If it is older than that, the next one begins now.
void NoteSeasonLength(Store& store) {
    Transaction change(store.database);
    Visit visit(store, {});
    auto& all = visit.Mine<Seasons>().all;
    const std::int64_t length = store.world.seasonLength;
    if (all.empty()) all = {{1, kFirstSeason, kUsualSeason}};
    store.seasons = all;
    const int season = SeasonOf(visit);
    const std::int64_t begins = SeasonBegins(visit, season);
    const bool isClockWrong = visit.now < kFirstSeason;
    if (SeasonLength(visit) != length && !isClockWrong) {
        const AlikeSeasons next = begins + length > visit.now ? AlikeSeasons{season, begins, length}
                                                              : AlikeSeasons{season + 1, visit.now, length};
        std::erase_if(all, [&](const AlikeSeasons& each) { return each.first >= next.first; });
        all.push_back(next);
        store.seasons = all;
    }
    visit.Save();
    change.Commit();
}

// One that isn't over yet has paid by a wrong clock. What comes before it may still be due.
bool HasPaid(const Visit& visit, int season, int& last, const std::vector<int>& paid) {
    last = std::min(last, SeasonOf(visit) - 1);
    return season <= last || std::ranges::count(paid, season);
}

void NotePaid(int season, int& last, std::vector<int>& paid) {
    constexpr std::size_t kMost = 20; // no clock is set more often
    if (paid.size() == kMost) paid.erase(paid.begin());
    paid.push_back(season);
    last = season;
}

}
