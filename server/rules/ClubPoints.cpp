#include "server/rules/ClubPoints.h"

#include "engine/base/Log.h"
#include "server/rules/ClubAwards.h"
#include "server/rules/Rankings.h"
#include "server/rules/Times.h"

namespace game::server {

// ---- points and places, by the table `clubpoints`. From a club's end on, its seasons are negative

int PointsOf(Visit& visit, ClubId club, int season) {
    return int(
        visit.store.database
            .Number("SELECT points FROM clubpoints WHERE season IN (?1, -?1) AND club = ?2", {season, club})
            .value_or(0));
}

void TakeFromRanking(Visit& visit, ClubId club) {
    visit.store.database.Run("UPDATE clubpoints SET season = -season WHERE club = ? AND season >= ?",
                             {club, SeasonOf(visit)});
}

namespace {

int PlaceInRanking(Visit& visit, int points, int season) { // from 1; 0 without points
    if (points == 0) return 0;
    return 1 + int(visit.store.database
                       .Number("SELECT count(*) FROM clubpoints WHERE season = ? AND points > ?",
                               {season, points})
                       .value());
}

PlayerRankData DescribeRankedClub(Visit& visit, ClubId club, int season) {
    const int points = PointsOf(visit, club, season);
    PlayerRankData entry{.rankPos = PlaceInRanking(visit, points, season),
                         .clubInfo = DescribeClub(visit, club),
                         .value = points};
    entry.clubInfo->clubIntegral = points;
    return entry;
}

std::vector<PlayerRankData> BestClubs(Visit& visit, int season, std::int64_t most) {
    std::vector<PlayerRankData> entries;
    for (const auto& row :
         visit.store.database.Rows("SELECT club FROM clubpoints WHERE season = ? AND club IN"
                                   " (SELECT id FROM club)"
                                   " ORDER BY points DESC, club DESC LIMIT ?",
                                   {season, most}))
        entries.push_back(DescribeRankedClub(visit, row[0], season));
    return entries;
}

}

RankData ClubRanking(Visit& visit) {
    constexpr std::int64_t kShown = 100;
    const Winners& winners = WinnersOf(visit, visit.store.lobby.clubWinners, kShown, BestClubs);
    RankData ranking{.type = ERankType::Club,
                     .timeRemain = SeasonLeft(visit),
                     .rankList = winners.now,
                     .lastTopThreeList = winners.before,
                     .awardStatus = ClubAwardStatus(visit)};
    if (ClubOf(visit, visit.me))
        ranking.selfData = DescribeRankedClub(visit, visit.Mine<Membership>().club, SeasonOf(visit));
    return ranking;
}

// ---- the rank, and what it is worth

int RankIn(Visit& visit, ClubId club, int season) {
    const auto& rows = visit.tables.GetAllData<ClubBuffData>(); // the best rank first
    const int points = PointsOf(visit, club, season);
    const int place = PlaceInRanking(visit, points, season);
    for (const ClubBuffData& row : rows)
        if (points > 0 && place <= row.place && points >= row.points) return row.clubRank;
    return rows.back().clubRank; // the table is never empty
}

const ClubBuffData* RowOfRank(const Visit& visit, int rank) {
    return FindBy(visit.tables.GetAllData<ClubBuffData>(), rank, &ClubBuffData::clubRank);
}

// Last season's rank counts until there is a better one.
int RankOf(Visit& visit, ClubId club) {
    const int season = SeasonOf(visit);
    return std::min(RankIn(visit, club, season), RankIn(visit, club, season - 1));
}

const ClubBuffData* ClubBuffOf(Visit& visit, ClubId club) { return RowOfRank(visit, RankOf(visit, club)); }

int AttributeAddOf(Visit& visit, PlayerId player) {
    if (!ClubOf(visit, player)) return 0;
    const ClubBuffData* bonus = ClubBuffOf(visit, visit.Of<Membership>(player).club);
    return bonus ? bonus->attributeAdd : 0;
}

// ---- earning points

namespace {

void AddPoints(Visit& visit, ClubSeason& earned, int points) {
    earned.points += points;
    visit.store.database.Run("INSERT INTO clubpoints VALUES (?1, ?2, ?3)"
                             " ON CONFLICT DO UPDATE SET points = points + ?3",
                             {earned.season, earned.club, points});
}

}

void Earn(Visit& visit, PlayerId player, int points) {
    if (ClubOf(visit, player) && !visit.Of<Membership>(player).isSparring)
        AddPoints(visit, PresentEarnings(visit, player), points);
}

void EarnElsewhere(Visit& visit, PlayerId partner, int soFar) {
    if (!ClubOf(visit, partner)) return;
    ClubSeason& earned = PresentEarnings(visit, partner);
    if (soFar > earned.points) AddPoints(visit, earned, soFar - earned.points);
}

namespace {

struct ClubWins { // over people, within an hour; kept under the number of the club
    static constexpr const char* kTopic = "club wins";
    std::int64_t since = 0;
    int counted = 0;
    FIELDS(since, counted)
};

// Counts a win over a person, also after CountChallengeWin. False: it brings nothing, since the club has won
// more within the hour than half of a full club can. That many accounts are hardly all people.
bool CountWin(Visit& visit, ClubId club) {
    constexpr std::int64_t kHour = 3600;
    constexpr int kWinsOfEach = 5;
    ClubWins& wins = visit.Of<ClubWins>(club);
    if (std::abs(visit.now - wins.since) >= kHour) wins = {.since = visit.now};
    wins.counted++;
    return wins.counted <= ClubRules(visit).clubMember / 2 * kWinsOfEach;
}

// Counts a win over another member of the club. False: it brings nothing. Only a few do each day, and one
// over the same loser, or two members could go on winning against each other.
bool CountChallengeWin(Visit& visit, PlayerId winner, PlayerId loser) {
    constexpr int kMostADay = 5;
    const std::int64_t today = Today(visit);
    // Forgets earlier grants; days have five digits.
    visit.store.database.Run("DELETE FROM granted WHERE player = 0 AND what >= 'club match/' AND what < ?",
                             {engine::Concat("club match/", today)});
    Membership& member = visit.Of<Membership>(winner);
    if (member.challengeDay != today) member.challengesWon = 0;
    member.challengeDay = today;
    if (member.challengesWon >= kMostADay) return false;
    if (!visit.GrantOnceToAnybody(engine::Concat("club match/", today, '/', winner, '/', loser)))
        return false;
    member.challengesWon++;
    return true;
}

}

int CountForClub(Visit& visit, const MatchPlan& plan, int seat) {
    const PlayerId winner = plan.players[std::size_t(seat)];
    const PlayerId loser = plan.Opponent(winner);
    if (!ClubOf(visit, winner)) return 0;
    if (plan.club && !CountChallengeWin(visit, winner, loser)) return 0;
    const ClubId mine = visit.Of<Membership>(winner).club;
    const ClubId theirs = visit.Of<Membership>(loser).club;
    if (!plan.partner && !CountWin(visit, mine)) return 0;
    const bool isRival = theirs && theirs != mine;
    const ClubConfigData& rules = ClubRules(visit);
    const std::vector<int>& range = isRival ? rules.winClub : rules.winNormal; // least and most
    const int choices = range.at(1) - range.at(0) + 1;
    const int points = range[0] + int(visit.store.random() % std::uint64_t(choices));
    Earn(visit, winner, points);
    return points;
}

}
