// The rankings of this season: the player's league, cups and clubs.
#include "server/rules/Rankings.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Clubs.h"
#include "server/rules/Leagues.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

constexpr std::int64_t kShown = 50, kOnPodium = 3;
constexpr std::int64_t kLastPlace = 1000; // nobody is told a later one

RankData CupRanking(Visit& visit) {
    Database& database = visit.store.database;
    const auto won = [&](PlayerId player, int season) {
        return int(database.Number("SELECT won FROM cups WHERE season = ? AND player = ?", {season, player})
                       .value_or(0));
    };
    const auto place = [&](int cups, int season) {
        return 1 + int(database
                           .Number("SELECT count(*) FROM"
                                   " (SELECT 1 FROM cups WHERE season = ? AND won > ? LIMIT ?)",
                                   {season, cups, kLastPlace - 1})
                           .value());
    };
    const auto best = [&](int season, std::int64_t most) {
        std::vector<PlayerRankData> entries;
        int last = 0, lastPlace = 0;
        for (const auto& row : database.Rows("SELECT player, won FROM cups WHERE season = ?"
                                             " ORDER BY won DESC, player DESC LIMIT ?",
                                             {season, most})) {
            const int cups = int(row[1]);
            if (cups != last) lastPlace = int(entries.size()) + 1;
            last = cups;
            entries.push_back({.rankPos = lastPlace, .playerInfo = InfoOf(visit, row[0]), .value = cups});
        }
        return entries;
    };
    const int season = SeasonOf(visit), mine = won(visit.me, season);
    Winners& winners = visit.store.lobby.cupWinners[visit.tables.LanguageOf(visit.Mine<Profile>().language)];
    const double clock = visit.store.world.now();
    if (!winners.Serves(season, clock))
        winners = {season, clock, best(season, kShown), best(season - 1, kOnPodium)};
    return {.type = ERankType::NormalTournament,
            .timeRemain = SeasonLeft(visit),
            .rankList = winners.now,
            .selfData = PlayerRankData{.rankPos = mine ? place(mine, season) : -1,
                                       .playerInfo = InfoOf(visit, visit.me),
                                       .value = mine},
            .lastTopThreeList = winners.before};
}

ServerMsg<std::vector<RankData>> Rankings(Visit& visit, const RequestPlayer&) {
    return {.data = std::vector{LeagueRanking(visit), CupRanking(visit), ClubRanking(visit)}};
}

}

void CountCup(Visit& visit, PlayerId player, Deed deed, std::int64_t count) {
    if (deed != Deed::Cup) return;
    visit.store.database.Run("INSERT INTO cups VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET won = won + ?3",
                             {SeasonOf(visit), player, count});
}

Routes RankingRoutes() {
    static constexpr Route routes[] = {
        {"RankInfo", Kind::Asks, Follow<Rankings>},
    };
    return routes;
}

}
