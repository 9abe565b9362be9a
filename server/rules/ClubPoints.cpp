// What clubs earn in a season, and what that is worth.
#include "common/rules/ClubConditions.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/rules/Belongings.h"
#include "server/rules/ClubChat.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Mails.h"
#include "server/rules/Times.h"

#include <set>

namespace game::server {

namespace {

int RankIn(Visit& visit, ClubId club, int season) {
    const auto& rows = visit.tables.GetAllData<ClubBuffData>();
    const int points = PointsOf(visit, club, season), place = PlaceOf(visit, club, season);
    for (const ClubBuffData& row : rows)
        if (points > 0 && place <= row.place && points >= row.points) return row.clubRank;
    return rows.back().clubRank;
}

}

int PointsOf(Visit& visit, ClubId club, int season) {
    return int(visit.store.database
                   .Number("SELECT points FROM clubpoints WHERE season IN (?1, -?1) AND club = ?2",
                           {season, club}) // below 0: closed meanwhile
                   .value_or(0));
}

int PlaceOf(Visit& visit, ClubId club, int season) {
    const int points = PointsOf(visit, club, season);
    if (points == 0) return 0;
    return 1 + int(visit.store.database
                       .Number("SELECT count(*) FROM clubpoints WHERE season = ? AND points > ?",
                               {season, points})
                       .value());
}

RankData ClubRanking(Visit& visit) {
    constexpr std::int64_t kShown = 100, kOnPodium = 3;
    const int season = SeasonOf(visit);
    const auto describe = [&](ClubId club, int of) {
        PlayerRankData entry{.rankPos = PlaceOf(visit, club, of),
                             .clubInfo = DescribeClub(visit, club),
                             .value = PointsOf(visit, club, of)};
        entry.clubInfo->clubIntegral = entry.value;
        return entry;
    };
    const auto best = [&](int of, std::int64_t most) {
        std::vector<PlayerRankData> entries;
        for (const std::string& id :
             visit.store.database.Texts("SELECT club FROM clubpoints WHERE season = ? AND club IN (SELECT id "
                                        "FROM club) ORDER BY points DESC, club DESC LIMIT ?",
                                        {of, most}))
            entries.push_back(describe(engine::ParseNumber<ClubId>(id).value(), of));
        return entries;
    };
    Winners& winners = visit.store.lobby.clubWinners[visit.tables.LanguageOf(visit.Mine<Profile>().language)];
    const double clock = visit.store.world.now();
    if (!winners.Serves(season, clock))
        winners = {season, clock, best(season, kShown), best(season - 1, kOnPodium)};
    RankData ranking{.type = ERankType::Club,
                     .timeRemain = SeasonLeft(visit),
                     .rankList = winners.now,
                     .lastTopThreeList = winners.before,
                     .awardStatus = ClubAwardStatus(visit)};
    if (ClubOf(visit, visit.me)) ranking.selfData = describe(visit.Mine<Membership>().club, season);
    return ranking;
}

// Last season's counts until there is a better one.
int RankOf(Visit& visit, ClubId club) {
    const int season = SeasonOf(visit);
    return std::min(RankIn(visit, club, season), RankIn(visit, club, season - 1));
}

const ClubBuffData* ClubBuffOf(Visit& visit, ClubId club) {
    const auto& rows = visit.tables.GetAllData<ClubBuffData>();
    const auto row = std::ranges::find(rows, RankOf(visit, club), &ClubBuffData::clubRank);
    return row == rows.end() ? nullptr : &*row;
}

int AttributeAddOf(Visit& visit, PlayerId player) {
    const ClubBuffData* bonus =
        ClubOf(visit, player) ? ClubBuffOf(visit, visit.Of<Membership>(player).club) : nullptr;
    return bonus ? bonus->attributeAdd : 0;
}

namespace {

// What the player has earned for the present club in this season.
ClubSeason& EarnedBy(Visit& visit, PlayerId player) {
    Membership& member = visit.Of<Membership>(player);
    const int season = SeasonOf(visit);
    if (member.earned.season == season && member.earned.club == member.club) return member.earned;
    ClubSeason former = std::exchange(member.earned, {season, member.club, 0});
    if (former.season != season) std::swap(former, member.earnedBefore);
    if (former.points && !CorrectAndTellIfPaid(visit, former.season, member.rewardedSeason, member.paid))
        member.owed.push_back(former);
    const auto again = std::ranges::find_if(member.owed, [&](const ClubSeason& each) {
        return each.season == season && each.club == member.club;
    });
    if (again != member.owed.end()) {
        member.earned = *again;
        member.owed.erase(again);
    }
    return member.earned;
}

void Add(Visit& visit, ClubSeason& earned, int points) {
    earned.points += points;
    visit.store.database.Run("INSERT INTO clubpoints VALUES (?1, ?2, ?3)"
                             " ON CONFLICT DO UPDATE SET points = points + ?3",
                             {earned.season, earned.club, points});
}

}

void Earn(Visit& visit, PlayerId player, int points) {
    if (ClubOf(visit, player) && !visit.Of<Membership>(player).isSparring)
        Add(visit, EarnedBy(visit, player), points);
}

void EarnElsewhere(Visit& visit, PlayerId partner, int soFar) {
    if (!ClubOf(visit, partner)) return;
    ClubSeason& earned = EarnedBy(visit, partner);
    if (soFar > earned.points) Add(visit, earned, soFar - earned.points);
}

namespace {

struct ClubWins { // over people, in an hour; kept under the number of the club
    static constexpr const char* kTopic = "club wins";
    std::int64_t since = 0;
    int counted = 0;
    FIELDS(since, counted)
};

// As many as half of a full club wins. More accounts than that are hardly all people.
bool MayCountForClub(Visit& visit, ClubId club) {
    constexpr std::int64_t kHour = 3600;
    constexpr int kEach = 5;
    ClubWins& wins = visit.Of<ClubWins>(club);
    if (std::abs(visit.now - wins.since) >= kHour) wins = {.since = visit.now};
    return wins.counted++ < ClubRules(visit).clubMember / 2 * kEach;
}

// Some a day, and one against each: members could go on winning against each other.
bool MayCountChallenge(Visit& visit, PlayerId winner, PlayerId loser) {
    constexpr int kMost = 5;
    const std::int64_t today = Today(visit);
    visit.store.database.Run("DELETE FROM granted WHERE player = 0 AND what >= 'club match/' AND what < ?",
                             {engine::Concat("club match/", today)}); // nobody plays on those days again
    Membership& member = visit.Of<Membership>(winner);
    if (std::exchange(member.challengeDay, today) != today) member.challengesWon = 0;
    return member.challengesWon < kMost &&
           visit.GrantOnceToAnybody(engine::Concat("club match/", today, '/', winner, '/', loser)) &&
           ++member.challengesWon;
}

}

int CountForClub(Visit& visit, const MatchPlan& plan, int seat) {
    const PlayerId winner = plan.players[std::size_t(seat)], loser = plan.Opponent(winner);
    if (!ClubOf(visit, winner)) return 0;
    if (plan.club && !MayCountChallenge(visit, winner, loser)) return 0;
    const ClubId mine = visit.Of<Membership>(winner).club, theirs = visit.Of<Membership>(loser).club;
    if (!plan.partner && !MayCountForClub(visit, mine)) return 0;
    const bool isRival = theirs && theirs != mine;
    const ClubConfigData& rules = ClubRules(visit);
    const std::vector<int>& range = isRival ? rules.winClub : rules.winNormal;
    const int span = range.at(1) - range.at(0) + 1;
    const int points = range[0] + int(visit.store.random() % std::uint64_t(span));
    Earn(visit, winner, points);
    return points;
}

// ---- the reward for a season, by the rank that the member's club had in the end

namespace {

std::vector<ClubSeason> AllEarned(Visit& visit) {
    const Membership& mine = visit.Mine<Membership>();
    std::vector<ClubSeason> all = mine.owed;
    all.insert(all.end(), {mine.earnedBefore, mine.earned});
    return all;
}

// The best of those clubs for which the player has earned points.
const ClubBuffData* AwardOf(Visit& visit, int season) {
    int best = 0;
    for (const ClubSeason& earned : AllEarned(visit)) {
        if (earned.season != season || earned.points == 0 || !PointsOf(visit, earned.club, season)) continue;
        const int rank = RankIn(visit, earned.club, season);
        best = best ? std::min(best, rank) : rank;
    }
    const auto& rows = visit.tables.GetAllData<ClubBuffData>();
    const auto row = std::ranges::find(rows, best, &ClubBuffData::clubRank);
    return row == rows.end() ? nullptr : &*row;
}

// Of all seasons up to `last` that haven't brought theirs yet.
std::vector<RewardItem> GiveClubAwards(Visit& visit, int last) {
    std::set<int> seasons;
    for (const ClubSeason& earned : AllEarned(visit)) seasons.insert(earned.season);
    Membership& mine = visit.Mine<Membership>();
    std::vector<RewardItem> given;
    for (const int season : seasons) {
        if (season > last || CorrectAndTellIfPaid(visit, season, mine.rewardedSeason, mine.paid)) continue;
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

static bool HasTakenAward(Visit& visit, int season) {
    Membership& mine = visit.Mine<Membership>();
    return CorrectAndTellIfPaid(visit, season, mine.rewardedSeason, mine.paid);
}

int ClubAwardStatus(Visit& visit) {
    const int last = SeasonOf(visit) - 1;
    return !HasTakenAward(visit, last) && AwardOf(visit, last);
}

void GiveMissedClubAwards(Visit& visit) {
    const std::vector<RewardItem> given = GiveClubAwards(visit, SeasonOf(visit) - 2);
    if (!given.empty()) SendLetter(visit, visit.me, Letter::ClubReward, "", given);
}

// With those that were missed before.
ServerMsg<ClubRankAwardResponse> TakeClubAward(Visit& visit, const ClubRankAwardRequest&) {
    const int last = SeasonOf(visit) - 1;
    if (HasTakenAward(visit, last)) return {EErrorCode::ClubAwardRepeat};
    ClubRankAwardResponse reply{.items = GiveClubAwards(visit, last)};
    if (reply.items.empty()) return {EErrorCode::ClubCantGetAward};
    return {.data = std::move(reply)};
}

void ShareChest(Visit& visit) {
    constexpr int kMostWaiting = 20;
    Club* club = ClubOf(visit, visit.me);
    if (!club) return; // they have left since they paid
    visit.Mine<Membership>().goldChestDay = Today(visit);
    Earn(visit, visit.me, kGoldChestPoints);
    for (const ClubSeat& seat : club->members) {
        int& waiting = visit.Of<Membership>(seat.player).sharedChests;
        if (seat.player != visit.me) waiting = std::min(waiting + 1, kMostWaiting);
    }
    const PlayerInfo info = InfoOf(visit, visit.me);
    Say(visit, visit.Mine<Membership>().club,
        {.playerInfo = info,
         .type = EChatMsgType::ShareBox,
         .shareBoxUser = ChatMsgShareBox{int(visit.me), info.GetDisplayName()}});
}

}
