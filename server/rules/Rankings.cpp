#include "server/rules/Rankings.h"

#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Leagues.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

// ---- cups, by the table `cups`

int CupsWonBy(Visit& visit, PlayerId player, int season) {
    return int(
        visit.store.database.Number("SELECT won FROM cups WHERE season = ? AND player = ?", {season, player})
            .value_or(0));
}

// From 1, for somebody with so many cups.
int PlaceWith(Visit& visit, int cups, int season) {
    constexpr std::int64_t kLastPlace = 1000; // nobody is told a later one
    return 1 + int(visit.store.database
                       .Number("SELECT count(*) FROM"
                               " (SELECT 1 FROM cups WHERE season = ? AND won > ? LIMIT ?)",
                               {season, cups, kLastPlace - 1})
                       .value());
}

// Who has won as many as another one has the same place.
std::vector<PlayerRankData> BestInCups(Visit& visit, int season, std::int64_t most) {
    std::vector<PlayerRankData> entries;
    int lastCups = 0, place = 0;
    for (const auto& row : visit.store.database.Rows("SELECT player, won FROM cups WHERE season = ?"
                                                     " ORDER BY won DESC, player DESC LIMIT ?",
                                                     {season, most})) {
        const int cups = int(row[1]);
        if (cups != lastCups) place = int(entries.size()) + 1;
        lastCups = cups;
        entries.push_back({.rankPos = place, .playerInfo = InfoOf(visit, row[0]), .value = cups});
    }
    return entries;
}

RankData CupRanking(Visit& visit) {
    constexpr std::int64_t kShown = 50;
    const int season = SeasonOf(visit);
    const int mine = CupsWonBy(visit, visit.me, season);
    const Winners& winners = WinnersOf(visit, visit.store.lobby.cupWinners, kShown, BestInCups);
    return {.type = ERankType::NormalTournament,
            .timeRemain = SeasonLeft(visit),
            .rankList = winners.now,
            .selfData = PlayerRankData{.rankPos = mine ? PlaceWith(visit, mine, season) : -1,
                                       .playerInfo = InfoOf(visit, visit.me),
                                       .value = mine},
            .lastTopThreeList = winners.before};
}

ServerMsg<std::vector<RankData>> TellRankings(Visit& visit, const RequestPlayer&) {
    return {.data = std::vector{LeagueRanking(visit), CupRanking(visit), ClubRanking(visit)}};
}

}

void CountCup(Visit& visit, PlayerId player, Deed deed, std::int64_t count) {
    if (deed != Deed::Cup) return;
    visit.store.database.Run("INSERT INTO cups VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET won = won + ?3",
                             {SeasonOf(visit), player, count});
}

const Winners& WinnersOf(Visit& visit, std::map<std::size_t, Winners>& kept, std::int64_t shown,
                         FindBest findBest) {
    constexpr std::int64_t kOnPodium = 3;
    const int season = SeasonOf(visit);
    const double clock = visit.store.world.now();
    Winners& winners = kept[visit.tables.LanguageOf(visit.Mine<Profile>().language)];
    if (!winners.Serves(season, clock))
        winners = {season, clock, findBest(visit, season, shown), findBest(visit, season - 1, kOnPodium)};
    return winners;
}

static constexpr Route kRankingRoutes[] = {{"RankInfo", Kind::Asks, Follow<TellRankings>}};
Routes RankingRoutes() { return kRankingRoutes; }

}
