#include "server/rules/ClubAwards.h"

#include "server/rules/Belongings.h"
#include "server/rules/ClubPoints.h"
#include "server/rules/Mails.h"
#include "server/rules/Times.h"

#include <set>

namespace game::server {

// Corrects `rewardedSeason` after a wrong clock: see Times.h.
static bool CorrectAndTellIfAwarded(const Visit& visit, Membership& member, int season) {
    return CorrectAndTellIfPaid(visit, season, member.rewardedSeason, member.paid);
}

ClubSeason& PresentEarnings(Visit& visit, PlayerId player) {
    Membership& member = visit.Of<Membership>(player);
    const auto isPresent = [&](const ClubSeason& each) {
        return each.season == SeasonOf(visit) && each.club == member.club;
    };
    if (isPresent(member.earned)) return member.earned;
    for (const ClubSeason& former : {member.earnedBefore, member.earned})
        if (former.points && !CorrectAndTellIfAwarded(visit, member, former.season))
            member.owed.push_back(former);
    member.earnedBefore = {}; // only earlier servers have filled it
    member.earned = {SeasonOf(visit), member.club, 0};
    // The player may have been in this club before, or a wrong clock was set back.
    const auto again = std::ranges::find_if(member.owed, isPresent);
    if (again != member.owed.end()) {
        member.earned = *again;
        member.owed.erase(again);
    }
    return member.earned;
}

namespace {

// What the caller has earned in all seasons that may still be owed.
std::vector<ClubSeason> AllEarned(Visit& visit) {
    const Membership& mine = visit.Mine<Membership>();
    std::vector<ClubSeason> all = mine.owed;
    all.insert(all.end(), {mine.earnedBefore, mine.earned});
    return all;
}

// That of the best club with points, of which the caller has earned some; null: there is none.
const ClubBuffData* AwardOf(Visit& visit, int season) {
    int best = 0; // a rank from 1; 0: none, which has no row
    for (const ClubSeason& earned : AllEarned(visit)) {
        if (earned.season != season || earned.points == 0 || !PointsOf(visit, earned.club, season)) continue;
        const int rank = RankIn(visit, earned.club, season);
        best = best ? std::min(best, rank) : rank;
    }
    return RowOfRank(visit, best);
}

// Gives the rewards of all seasons up to `last`, which are over, that haven't brought theirs yet.
std::vector<RewardItem> GiveClubAwards(Visit& visit, int last) {
    std::set<int> seasons;
    for (const ClubSeason& earned : AllEarned(visit)) seasons.insert(earned.season);
    Membership& mine = visit.Mine<Membership>();
    std::vector<RewardItem> given;
    for (const int season : seasons) {
        if (season > last || CorrectAndTellIfAwarded(visit, mine, season)) continue;
        const ClubBuffData* award = AwardOf(visit, season);
        if (!award) continue;                             // nor will there be one later
        NotePaid(season, mine.rewardedSeason, mine.paid); // even if Give gives nothing
        if (auto item = Give(visit, EItemType::Fragment, award->piecesRewardId, award->piecesNum))
            given.push_back(std::move(*item));
    }
    std::erase_if(mine.owed, [&](const ClubSeason& each) { return each.season <= last; });
    return given;
}

}

int ClubAwardStatus(Visit& visit) {
    const int last = SeasonOf(visit) - 1;
    const bool isAwarded = CorrectAndTellIfAwarded(visit, visit.Mine<Membership>(), last);
    return !isAwarded && AwardOf(visit, last) ? 1 : 0;
}

void GiveMissedClubAwards(Visit& visit) {
    const std::vector<RewardItem> given = GiveClubAwards(visit, SeasonOf(visit) - 2);
    if (!given.empty()) SendLetter(visit, visit.me, Letter::ClubReward, "", given);
}

// Those of earlier seasons that were missed come along.
ServerMsg<ClubRankAwardResponse> TakeClubAward(Visit& visit, const ClubRankAwardRequest&) {
    const int last = SeasonOf(visit) - 1;
    if (CorrectAndTellIfAwarded(visit, visit.Mine<Membership>(), last)) return {EErrorCode::ClubAwardRepeat};
    ClubRankAwardResponse reply{.items = GiveClubAwards(visit, last)};
    if (reply.items.empty()) return {EErrorCode::ClubCantGetAward};
    return {.data = std::move(reply)};
}

}
