#include "server/rules/Leagues.h"

#include "common/rules/League.h"
#include "common/rules/SeasonChests.h"
#include "server/rules/Belongings.h"
#include "server/rules/Companions.h"
#include "server/rules/Deeds.h"
#include "server/rules/LeagueRooms.h"
#include "server/rules/Mails.h"
#include "server/rules/Prizes.h"
#include "server/rules/Rows.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

EPromotionType PromotionOf(const Visit& visit, int level, int place) {
    constexpr int kMoving = 3; // up, and down
    if (place <= kMoving && level < TopLeague(visit)) return EPromotionType::Promote;
    if (place > kSeats - kMoving && level > 1) return EPromotionType::Demote;
    return EPromotionType::None;
}

// ---- what a season brings

bool IsCoins(const Prize& prize) { return prize.kind == Prize::Kind::Item && prize.type == EItemType::Coin; }

// Everybody has the coins that the tables name for the league; the first places have more.
Prizes PrizesFor(const Visit& visit, int level, int place) {
    constexpr int kPercent[] = {140, 130, 120, 115, 110, 105}; // of the coins, by place
    Prizes prizes;
    const auto& byPlace = visit.tables.GetAllData<LadderRewardData>();
    const auto ofPlace = std::ranges::find_if(byPlace, [&](const LadderRewardData& row) {
        return row.levelId == level && row.rank.at(0) <= place && place <= row.rank.at(1);
    });
    if (ofPlace != byPlace.end()) prizes = PrizesOf(*ofPlace);
    for (Prize& prize : prizes)
        if (IsCoins(prize) && place <= int(std::size(kPercent)))
            prize.num = prize.num * kPercent[place - 1] / 100;

    const auto& byLeague = visit.tables.GetAllData<EloSeasonRewardData>();
    if (const auto* ofLeague = FindBy(byLeague, LeagueRow(visit, level).id, &EloSeasonRewardData::eloId))
        std::ranges::copy_if(PrizesOf(*ofLeague, visit.tables.Global()), std::back_inserter(prizes),
                             std::not_fn(IsCoins));
    prizes.push_back(Prize::Chest(SeasonChest(place)));
    return prizes;
}

std::int64_t CoinsFor(const Visit& visit, int level, int place) {
    std::int64_t coins = 0;
    for (const Prize& prize : PrizesFor(visit, level, place))
        if (IsCoins(prize)) coins += prize.num;
    return coins;
}

// ---- what each player's record knows of seasons

struct SeasonResult {
    int season = 0, place = 0;
    int level = 0, newLevel = 0; // the league of that season, and the next one's
    int rating = 0;              // at its end
    FIELDS(season, place, level, newLevel, rating)
};

struct SeasonState {
    static constexpr const char* kTopic = "season";
    int ended = 0;                     // the last season whose result is known
    std::vector<int> paid;             // for CorrectAndTellIfPaid, as a wrong clock may end seasons
    std::vector<SeasonResult> waiting; // results that the player hasn't been told yet

    int greeted = 0;                      // the last season that the player has been welcomed to
    std::optional<SeasonRewardInfo> told; // the last welcome
    int toldIn = 0;                       // its request
    std::int64_t toldAt = 0;

    int seenSeason = 0, seenPlace = 0; // when the player last looked at the ranking
    FIELDS(ended, greeted, waiting, told, toldIn, toldAt, seenSeason, seenPlace, paid)
};

}

// ---- leagues

int TopLeague(const Visit& visit) { return int(visit.tables.GetAllData<EloData>().size()); }

const EloData& LeagueRow(const Visit& visit, int level) {
    return visit.tables.GetAllData<EloData>().at(std::size_t(level) - 1);
}

int LowestRating(const Visit& visit, int level) { return LeagueRow(visit, level).scoreMin; }

int LeagueByRating(const Visit& visit, int rating) {
    return LeagueOf(visit.tables.GetAllData<EloData>(), rating);
}

int LeagueLevel(Visit& visit, PlayerId player) {
    const int rating = RatingOf(visit, player);
    const std::optional<Seat> seat = SeatIn(visit, player, SeasonOf(visit));
    return seat ? LeagueAfter(visit.tables.GetAllData<EloData>(), seat->level, rating)
                : LeagueByRating(visit, rating);
}

bool IsClassicLadder(const Visit& visit) { return visit.tables.operation.tag != int(ETagType::Newtag); }

const EloData& OwnLeague(Visit& visit, PlayerId player) {
    return LeagueRow(visit, IsClassicLadder(visit) ? LeagueByRating(visit, RatingOf(visit, player))
                                                   : LeagueLevel(visit, player));
}

// ---- the end of a season

namespace {

// The rating goes along with the league, since it decides against whom a player is paired. It lies so far
// inside the league that a few results don't undo what the season has brought.
int RatingIn(const Visit& visit, int level, int rating) {
    const int lowest = LowestRating(visit, level);
    if (rating < lowest) return level > 1 ? lowest + kFirmRating : lowest;
    if (level == TopLeague(visit)) return rating;
    const int next = LowestRating(visit, level + 1);
    return rating < next ? rating : next - kFirmRating;
}

}

void EndSeason(Visit& visit, PlayerId player) {
    if (IsCompanion(visit, player)) return KeepRatingOfLastSeason(visit, player);
    const std::optional<Seat> seat = LatestSeat(visit, player, SeasonOf(visit) - 1);
    SeasonState& state = visit.Of<SeasonState>(player);
    // Asked without a seat, too: a wrong clock may have noted a season that is still to come.
    const bool isKnown = CorrectAndTellIfPaid(visit, seat ? seat->season : 0, state.ended, state.paid);
    if (!seat || isKnown) return;
    NotePaid(seat->season, state.ended, state.paid);

    Profile& profile = visit.Of<Profile>(player);
    SeasonResult result{.season = seat->season,
                        .place = PlaceOf(StandingsOf(visit, *seat), player),
                        .level = seat->level,
                        .newLevel = seat->level,
                        .rating = profile.eloScore};
    const EPromotionType promotion = PromotionOf(visit, seat->level, result.place);
    if (promotion == EPromotionType::Promote) result.newLevel++;
    if (promotion == EPromotionType::Demote) result.newLevel--;
    profile.eloScore = RatingIn(visit, result.newLevel, profile.eloScore);
    Deeds& career = visit.Of<Deeds>(player);
    career.bestScore = std::max(career.bestScore, profile.eloScore);
    career.lastSeasonScore = result.rating;
    SendLetter(visit, player, Letter::SeasonResult, std::to_string(result.place));
    state.waiting.push_back(result);
    ForgetRooms(visit, player, [&](PlayerId each, int season) {
        return visit.Of<SeasonState>(each).ended >= season; // knows the place; `paid` only ever has more
    });
}

void NoteRating(Visit& visit, PlayerId player) {
    if (IsCompanion(visit, player)) return;
    SaveSeat(visit, player, LeagueLevel(visit, player), visit.Of<Profile>(player).eloScore);
}

// ---- the ranking

namespace {

// The first `most` of them, with what their places would bring in the league `level`.
std::vector<PlayerRankData> Describe(Visit& visit, const std::vector<Standing>& standings, int level,
                                     std::size_t most) {
    std::vector<PlayerRankData> entries;
    for (const Standing& each : standings) {
        if (entries.size() == most) break;
        const int place = int(entries.size()) + 1;
        entries.push_back({.rankPos = place,
                           .playerInfo = InfoOf(visit, each.player),
                           .value = int(each.points),
                           .promotionType = int(PromotionOf(visit, level, place)),
                           .eloCoin = CoinsFor(visit, level, place),
                           .level = level});
    }
    return entries;
}

PlayerRankData DescribeSeatless(Visit& visit, int level) {
    return {.rankPos = -1,
            .playerInfo = InfoOf(visit, visit.me),
            .value = visit.Mine<Profile>().eloScore,
            .promotionType = int(EPromotionType::None),
            .level = level};
}

// Tells the caller's entry which place they saw last, and notes that they now see this one.
void NoteSeenPlace(Visit& visit, PlayerRankData& mine) {
    SeasonState& state = visit.Mine<SeasonState>();
    if (state.seenSeason == SeasonOf(visit)) mine.lastRankPos = state.seenPlace;
    state.seenSeason = SeasonOf(visit);
    state.seenPlace = mine.rankPos;
}

}

RankData LeagueRanking(Visit& visit) {
    constexpr std::size_t kOnPodium = 3;
    EndSeason(visit, visit.me);
    const int season = SeasonOf(visit), level = LeagueLevel(visit, visit.me);
    std::optional<Seat> seat = SeatIn(visit, visit.me, season);
    // Before the first match, players see where they could sit.
    if (!seat) seat = {season, level, FreeRoom(visit, season, level)};
    const std::vector<Standing> standings = StandingsOf(visit, *seat);
    RankData ranking{.type = ERankType::Ladder,
                     .timeRemain = SeasonLeft(visit),
                     .rankList = Describe(visit, standings, level, standings.size()),
                     .isRiseAble = level < TopLeague(visit)};
    if (const int place = PlaceOf(standings, visit.me)) {
        ranking.selfData = ranking.rankList.at(std::size_t(place) - 1);
        NoteSeenPlace(visit, *ranking.selfData);
    } else {
        ranking.selfData = DescribeSeatless(visit, level);
    }
    if (const std::optional<Seat> before = SeatIn(visit, visit.me, season - 1))
        ranking.lastTopThreeList = Describe(visit, StandingsOf(visit, *before), level, kOnPodium);
    return ranking;
}

// ---- the welcome to a new season

namespace {

// Whether the game has missed the last welcome: it repeats the request, or still knows an earlier season.
bool MissedWelcome(Visit& visit, const SeasonState& state, int known) {
    constexpr std::int64_t kRepeated = 600; // seconds in which a request may arrive again
    const bool isSameRequest = state.toldIn == visit.caller.requestId && visit.now < state.toldAt + kRepeated;
    const bool knowsOnlyEarlier = known < SeasonOf(visit);
    const bool wasThisSeasons = SeasonOf(visit, state.toldAt) == SeasonOf(visit);
    return isSameRequest || (knowsOnlyEarlier && wasThisSeasons);
}

// Equal rewards share an entry. Balls and pins stay apart.
void AddRewards(std::vector<RewardItem>& all, std::vector<RewardItem> items) {
    for (RewardItem& item : items) {
        const auto same = std::ranges::find_if(all, [&](const RewardItem& each) {
            return each.type == item.type && each.itemId == item.itemId &&
                   each.type != ERewardItemType::Equip;
        });
        if (same != all.end())
            same->num += item.num;
        else
            all.push_back(std::move(item));
    }
}

// Gives what the season has brought. Of several, the game shows the last, with the rewards of all.
void GiveResult(Visit& visit, const SeasonResult& result, SeasonRewardInfo& info) {
    info.seasonEloScore = result.rating;
    info.lastLevel = result.level;
    info.level = result.newLevel;
    info.rankPos = result.place;
    info.season = result.season;
    Given given = Give(visit, PrizesFor(visit, result.level, result.place));
    AddRewards(info.rewardList, std::move(given.items));
    for (BoxItem& chest : given.chests) AddRewards(info.rewardList, std::move(chest.items));
}

}

std::optional<SeasonRewardInfo> WelcomeToSeason(Visit& visit, int known) {
    EndSeason(visit, visit.me);
    SeasonState& state = visit.Mine<SeasonState>();
    const Profile& profile = visit.Mine<Profile>();
    const int season = SeasonOf(visit);
    if (!state.greeted) state.greeted = profile.lastDay ? SeasonOf(visit, profile.lastDay * kDay) : season;
    state.greeted = std::min(state.greeted, season); // later: the clock was wrong
    const bool isNew = state.greeted < season;
    if (state.waiting.empty() && !isNew)
        return MissedWelcome(visit, state, known) ? state.told : std::nullopt;
    state.greeted = season;

    const int level = LeagueLevel(visit, visit.me);
    SeasonRewardInfo info{.seasonEloScore = profile.eloScore, .lastLevel = level, .level = level};
    if (state.waiting.empty()) SendLetter(visit, visit.me, Letter::Season);
    const std::vector<SeasonResult> results = std::move(state.waiting);
    state.waiting.clear();
    for (const SeasonResult& result : results) GiveResult(visit, result, info);
    for (const RewardItem& item : info.rewardList) // for games that show it by itself
        if (item.type == ERewardItemType::Coin) info.rewardCoin = item.num;
    state.told = info;
    state.toldIn = visit.caller.requestId;
    state.toldAt = visit.now;
    return info;
}

}
