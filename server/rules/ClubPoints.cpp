#include "server/rules/ClubPoints.h"

#include "engine/base/Log.h"
#include "server/rules/Belongings.h"
#include "server/rules/Mails.h"
#include "server/rules/Rows.h"
#include "server/rules/Times.h"

#include <set>

namespace game::server {

// ---- points and places

int PointsOf(Visit& visit, ClubId club, int season) {
    return int(visit.store.database
                   .Number("SELECT points FROM clubpoints WHERE season IN (?1, -?1) AND club = ?2",
                           {season, club}) // below 0: the club was closed meanwhile
                   .value_or(0));
}

namespace {

int PlaceOf(Visit& visit, ClubId club, int season) { // from 1; 0 without points
    const int points = PointsOf(visit, club, season);
    if (points == 0) return 0;
    return 1 + int(visit.store.database
                       .Number("SELECT count(*) FROM clubpoints WHERE season = ? AND points > ?",
                               {season, points})
                       .value());
}

PlayerRankData DescribeRankedClub(Visit& visit, ClubId club, int season) {
    PlayerRankData entry{.rankPos = PlaceOf(visit, club, season),
                         .clubInfo = DescribeClub(visit, club),
                         .value = PointsOf(visit, club, season)};
    entry.clubInfo->clubIntegral = entry.value;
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
    constexpr std::int64_t kShown = 100, kOnPodium = 3;
    const int season = SeasonOf(visit);
    Winners& winners = visit.store.lobby.clubWinners[visit.tables.LanguageOf(visit.Mine<Profile>().language)];
    const double clock = visit.store.world.now();
    if (!winners.Serves(season, clock))
        winners = {season, clock, BestClubs(visit, season, kShown), BestClubs(visit, season - 1, kOnPodium)};
    RankData ranking{.type = ERankType::Club,
                     .timeRemain = SeasonLeft(visit),
                     .rankList = winners.now,
                     .lastTopThreeList = winners.before,
                     .awardStatus = ClubAwardStatus(visit)};
    if (ClubOf(visit, visit.me))
        ranking.selfData = DescribeRankedClub(visit, visit.Mine<Membership>().club, season);
    return ranking;
}

// ---- the rank, and what it is worth

namespace {

int RankIn(Visit& visit, ClubId club, int season) {
    const auto& rows = visit.tables.GetAllData<ClubBuffData>(); // the best rank first
    const int points = PointsOf(visit, club, season);
    const int place = PlaceOf(visit, club, season);
    for (const ClubBuffData& row : rows)
        if (points > 0 && place <= row.place && points >= row.points) return row.clubRank;
    return rows.back().clubRank; // the table is never empty
}

// Null: the table has nothing for this rank.
const ClubBuffData* RowOfRank(const Visit& visit, int rank) {
    return FindBy(visit.tables.GetAllData<ClubBuffData>(), rank, &ClubBuffData::clubRank);
}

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

// What the player has earned for the present club in this season. When that begins, what was earned before is
// put aside until it is rewarded: the last of an earlier season as `earnedBefore`, all else in `owed`.
ClubSeason& EarnedBy(Visit& visit, PlayerId player) {
    Membership& member = visit.Of<Membership>(player);
    const int season = SeasonOf(visit);
    const auto isPresent = [&](const ClubSeason& each) {
        return each.season == season && each.club == member.club;
    };
    if (isPresent(member.earned)) return member.earned;
    ClubSeason former = member.earned;
    member.earned = {season, member.club, 0};
    if (former.season != season) std::swap(former, member.earnedBefore);
    if (former.points && !CorrectAndTellIfPaid(visit, former.season, member.rewardedSeason, member.paid))
        member.owed.push_back(former);
    // The player may have been in this club before, or a wrong clock was set back.
    const auto again = std::ranges::find_if(member.owed, isPresent);
    if (again != member.owed.end()) {
        member.earned = *again;
        member.owed.erase(again);
    }
    return member.earned;
}

void AddPoints(Visit& visit, ClubSeason& earned, int points) {
    earned.points += points;
    visit.store.database.Run("INSERT INTO clubpoints VALUES (?1, ?2, ?3)"
                             " ON CONFLICT DO UPDATE SET points = points + ?3",
                             {earned.season, earned.club, points});
}

}

void Earn(Visit& visit, PlayerId player, int points) {
    if (ClubOf(visit, player) && !visit.Of<Membership>(player).isSparring)
        AddPoints(visit, EarnedBy(visit, player), points);
}

void EarnElsewhere(Visit& visit, PlayerId partner, int soFar) {
    if (!ClubOf(visit, partner)) return;
    ClubSeason& earned = EarnedBy(visit, partner);
    if (soFar > earned.points) AddPoints(visit, earned, soFar - earned.points);
}

namespace {

struct ClubWins { // over people, within an hour; kept under the number of the club
    static constexpr const char* kTopic = "club wins";
    std::int64_t since = 0;
    int counted = 0;
    FIELDS(since, counted)
};

// Counts a win over a person. False: this one brings nothing, since the club has won more within the hour
// than half of a full club can. That many accounts are hardly all people.
bool CountWin(Visit& visit, ClubId club) {
    constexpr std::int64_t kHour = 3600;
    constexpr int kWinsOfEach = 5;
    ClubWins& wins = visit.Of<ClubWins>(club);
    if (std::abs(visit.now - wins.since) >= kHour) wins = {.since = visit.now};
    wins.counted++;
    return wins.counted <= ClubRules(visit).clubMember / 2 * kWinsOfEach;
}

// Counts a win over another member of the club. False: this one brings nothing. Only a few do each day, and
// one over the same loser, or two members could go on winning against each other.
bool CountChallengeWin(Visit& visit, PlayerId winner, PlayerId loser) {
    constexpr int kMostADay = 5;
    const std::int64_t today = Today(visit);
    visit.store.database.Run("DELETE FROM granted WHERE player = 0 AND what >= 'club match/' AND what < ?",
                             {engine::Concat("club match/", today)}); // nobody plays on those days again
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

// ---- the reward for a season, by the rank that the player's club had in the end

namespace {

// What the player has earned in all seasons that may still be owed.
std::vector<ClubSeason> AllEarned(Visit& visit) {
    const Membership& mine = visit.Mine<Membership>();
    std::vector<ClubSeason> all = mine.owed;
    all.insert(all.end(), {mine.earnedBefore, mine.earned});
    return all;
}

// That of the best club for which the player has earned points; null: there is none.
const ClubBuffData* AwardOf(Visit& visit, int season) {
    int best = 0; // none
    for (const ClubSeason& earned : AllEarned(visit)) {
        if (earned.season != season || earned.points == 0 || !PointsOf(visit, earned.club, season)) continue;
        const int rank = RankIn(visit, earned.club, season);
        best = best ? std::min(best, rank) : rank;
    }
    return RowOfRank(visit, best);
}

bool HasTakenAward(Visit& visit, int season) {
    Membership& mine = visit.Mine<Membership>();
    return CorrectAndTellIfPaid(visit, season, mine.rewardedSeason, mine.paid);
}

// Gives the rewards of all seasons up to `last` that haven't brought theirs yet.
std::vector<RewardItem> GiveClubAwards(Visit& visit, int last) {
    std::set<int> seasons;
    for (const ClubSeason& earned : AllEarned(visit)) seasons.insert(earned.season);
    Membership& mine = visit.Mine<Membership>();
    std::vector<RewardItem> given;
    for (const int season : seasons) {
        if (season > last || HasTakenAward(visit, season)) continue;
        const ClubBuffData* award = AwardOf(visit, season);
        if (!award) continue;
        NotePaid(season, mine.rewardedSeason, mine.paid);
        if (auto item = Give(visit, EItemType::Fragment, award->piecesRewardId, award->piecesNum))
            given.push_back(std::move(*item));
    }
    std::erase_if(mine.owed, [&](const ClubSeason& each) { return each.season <= last; });
    return given;
}

}

int ClubAwardStatus(Visit& visit) {
    const int last = SeasonOf(visit) - 1;
    return !HasTakenAward(visit, last) && AwardOf(visit, last) ? 1 : 0;
}

void GiveMissedClubAwards(Visit& visit) {
    const std::vector<RewardItem> given = GiveClubAwards(visit, SeasonOf(visit) - 2);
    if (!given.empty()) SendLetter(visit, visit.me, Letter::ClubReward, "", given);
}

// Those of earlier seasons that were missed come along.
ServerMsg<ClubRankAwardResponse> TakeClubAward(Visit& visit, const ClubRankAwardRequest&) {
    const int last = SeasonOf(visit) - 1;
    if (HasTakenAward(visit, last)) return {EErrorCode::ClubAwardRepeat};
    ClubRankAwardResponse reply{.items = GiveClubAwards(visit, last)};
    if (reply.items.empty()) return {EErrorCode::ClubCantGetAward};
    return {.data = std::move(reply)};
}

}
