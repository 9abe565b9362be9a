#include "server/rules/Leagues.h"

#include "common/rules/League.h"
#include "common/rules/SeasonChests.h"
#include "engine/base/Digest.h"
#include "engine/base/Log.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Mails.h"
#include "server/rules/Prizes.h"
#include "server/rules/Times.h"

#include <cstring>

namespace game::server {

namespace {

constexpr int kSeats = 10, kMoving = 3; // up, and down

struct Companions { // kept with nobody's state
    static constexpr const char* kTopic = "league companions";
    std::vector<std::vector<PlayerId>> leagues; // lowest first
    std::string secret;                         // decides how they get on
    FIELDS(leagues, secret)
};

struct FormerRating {
    int rating = 0;
    std::int64_t until = 0; // a season's end
    FIELDS(rating, until)
};
struct FormerRatings { // of a sparring partner
    static constexpr const char* kTopic = "former ratings";
    std::vector<FormerRating> all; // the latest last
    FIELDS(all)
};

struct SeasonResult {
    int season = 0, place = 0;
    int level = 0, newLevel = 0;
    int rating = 0; // at its end
    FIELDS(season, place, level, newLevel, rating)
};

struct SeasonState {
    static constexpr const char* kTopic = "season";
    int ended = 0;                     // the last one whose result is known
    int greeted = 0;                   // the last one that the player has been welcomed to
    std::vector<SeasonResult> waiting; // for the next sign-in
    std::optional<SeasonRewardInfo> told;
    int toldIn = 0; // the request
    std::int64_t toldAt = 0;
    int seenSeason = 0, seenPlace = 0; // when the player last looked
    std::vector<int> paid;             // see CorrectAndTellIfPaid
    FIELDS(ended, greeted, waiting, told, toldIn, toldAt, seenSeason, seenPlace, paid)
};

struct Seat {
    int season = 0, level = 0, room = 0;
};

struct Standing {
    PlayerId player = 0;
    std::int64_t points = 0, at = 0;
};

const std::vector<EloData>& Bands(const Visit& visit) { return visit.tables.GetAllData<EloData>(); }
int TopLevel(const Visit& visit) { return int(Bands(visit).size()); }
int LeastOf(const Visit& visit, int level) { return Bands(visit).at(std::size_t(level) - 1).scoreMin; }

// The rating goes along with the league: it decides against whom they play. It lies so far inside that a few
// results don't undo what the season has brought.
int RatingIn(const Visit& visit, int level, int rating) {
    const int least = LeastOf(visit, level);
    if (rating < least) return level > 1 ? least + kFirmRating : least;
    if (level == TopLevel(visit)) return rating;
    const int next = LeastOf(visit, level + 1);
    return rating < next ? rating : next - kFirmRating;
}

// The latest up to this season.
std::optional<Seat> SeatOf(Visit& visit, PlayerId player, int season) {
    const auto seats =
        visit.store.database.Rows("SELECT season, level, room FROM league"
                                  " WHERE player = ? AND season <= ? ORDER BY season DESC LIMIT 1",
                                  {player, season});
    if (seats.empty()) return {};
    return Seat{int(seats[0][0]), int(seats[0][1]), int(seats[0][2])};
}

// The newest room with a free seat.
int FreeRoom(Visit& visit, int season, int level) {
    Database& database = visit.store.database;
    const int newest =
        int(database.Number("SELECT max(room) FROM league WHERE season = ? AND level = ?", {season, level})
                .value());
    const auto taken = database.Number(
        "SELECT count(*) FROM league WHERE season = ? AND level = ? AND room = ?", {season, level, newest});
    return taken < kSeats ? newest : newest + 1;
}

// ---- sparring partners, as if they played

// From 0 to 1; the same each time it is asked for.
double ChanceOf(Visit& visit, PlayerId player, std::int64_t day) {
    const std::string drawn = engine::Digest(
        engine::DigestKind::Sha256, engine::Concat(visit.Of<Companions>(0).secret, ' ', player, ' ', day));
    std::uint32_t number = 0;
    std::memcpy(&number, drawn.data(), sizeof number);
    return number / 4294967296.0;
}

int LeagueOfCompanion(Visit& visit, PlayerId player) { // 0: none
    const auto& leagues = visit.Of<Companions>(0).leagues;
    const auto mine = std::ranges::find_if(
        leagues, [&](const auto& league) { return std::ranges::find(league, player) != league.end(); });
    return mine == leagues.end() ? 0 : int(mine - leagues.begin()) + 1;
}

// Whoever comes late finds a season as it ended.
void KeepRating(Visit& visit, PlayerId partner) {
    constexpr std::size_t kMost = 20;
    const std::int64_t ended = SeasonBegins(visit, SeasonOf(visit));
    auto& former = visit.Of<FormerRatings>(partner).all;
    std::erase_if(former, [&](const FormerRating& each) { return each.until > ended; }); // a wrong clock's
    if (!former.empty() && former.back().until >= ended) return;
    if (former.size() == kMost) former.erase(former.begin());
    former.push_back({visit.Of<Profile>(partner).eloScore, ended});
}

int RatingAt(Visit& visit, PlayerId player, std::int64_t at) {
    int rating = visit.Of<Profile>(player).eloScore;
    const int level = LeagueOfCompanion(visit, player);
    if (!level) return rating;
    const auto& former = visit.Of<FormerRatings>(player).all;
    const auto then = std::ranges::lower_bound(former, at, {}, &FormerRating::until);
    if (then != former.end() && then->until <= visit.now) rating = then->rating; // later: the clock was wrong
    constexpr double kMostElsewhere = 80; // points that a partner has gained in other matches at most
    const auto gained = [&](std::int64_t day) { return kMostElsewhere * ChanceOf(visit, player, day); };
    const double part = double(at % kDay) / double(kDay);
    const int now = rating + int(std::lerp(gained(at / kDay), gained(at / kDay + 1), part));
    const int least = LeastOf(visit, level);
    return level < TopLevel(visit) ? std::clamp(now, least, LeastOf(visit, level + 1) - 1)
                                   : std::max(now, least);
}

void AddCompanions(Visit& visit, const Seat& seat, std::vector<Standing>& standings) {
    const auto& leagues = visit.Of<Companions>(0).leagues;
    if (seat.level > int(leagues.size())) return;
    const auto& all = leagues[std::size_t(seat.level) - 1];
    const std::int64_t begins = SeasonBegins(visit, seat.season),
                       at = std::min(visit.now, SeasonBegins(visit, seat.season + 1));
    for (std::size_t i = 0; i < all.size() && standings.size() < kSeats; i++) {
        const PlayerId player = all[(i + std::size_t(seat.room)) % all.size()];
        standings.push_back({player, RatingAt(visit, player, at), begins});
    }
}

// The best first. Of two with the same rating, whoever has reached it earlier.
std::vector<Standing> StandingsOf(Visit& visit, const Seat& seat) {
    std::vector<Standing> standings;
    for (const auto& row : visit.store.database.Rows("SELECT player, points, at FROM league"
                                                     " WHERE season = ? AND level = ? AND room = ?",
                                                     {seat.season, seat.level, seat.room}))
        standings.push_back({row[0], row[1], row[2]});
    AddCompanions(visit, seat, standings);
    std::ranges::sort(standings, {},
                      [](const Standing& each) { return std::tuple(-each.points, each.at, each.player); });
    return standings;
}

int PlaceOf(const std::vector<Standing>& standings, PlayerId player) { // 0: none
    const auto mine = std::ranges::find(standings, player, &Standing::player);
    return mine == standings.end() ? 0 : int(mine - standings.begin()) + 1;
}

EPromotionType WayOf(const Visit& visit, int level, int place) {
    if (place <= kMoving && level < TopLevel(visit)) return EPromotionType::Promote;
    if (place > kSeats - kMoving && level > 1) return EPromotionType::Demote;
    return EPromotionType::None;
}

// ---- what a season brings

bool IsCoins(const Prize& prize) { return prize.kind == Prize::Kind::Item && prize.type == EItemType::Coin; }

// Everybody has the coins that the tables name for the league; the first places have more.
Prizes PrizesFor(const Visit& visit, int level, int place) {
    constexpr int kPercent[] = {140, 130, 120, 115, 110, 105};
    Prizes prizes;
    for (const LadderRewardData& row : visit.tables.GetAllData<LadderRewardData>())
        if (row.levelId == level && row.rank.at(0) <= place && place <= row.rank.at(1)) {
            prizes = PrizesOf(row);
            break;
        }
    for (Prize& prize : prizes)
        if (IsCoins(prize) && place <= int(std::size(kPercent)))
            prize.num = prize.num * kPercent[place - 1] / 100;
    const auto& rows = visit.tables.GetAllData<EloSeasonRewardData>();
    const int league = Bands(visit).at(std::size_t(level) - 1).id;
    if (const auto row = std::ranges::find(rows, league, &EloSeasonRewardData::eloId); row != rows.end())
        std::ranges::copy_if(PrizesOf(*row, visit.tables.Global()), std::back_inserter(prizes),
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

// Adds rewards to a list, in which equal ones share an entry. Balls and pins stay apart.
void Collect(std::vector<RewardItem>& all, std::vector<RewardItem> items) {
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

}

int BandOf(const Visit& visit, int rating) { return LeagueOf(Bands(visit), rating); }

int LeagueLevel(Visit& visit, PlayerId player) {
    const int season = SeasonOf(visit), rating = RatingOf(visit, player);
    const auto seat = SeatOf(visit, player, season);
    return seat && seat->season == season ? LeagueAfter(Bands(visit), seat->level, rating)
                                          : BandOf(visit, rating);
}

const EloData& OwnLeague(Visit& visit, PlayerId player) {
    const bool isClassic = visit.tables.operation.tag != int(ETagType::Newtag);
    const int level = isClassic ? BandOf(visit, RatingOf(visit, player)) : LeagueLevel(visit, player);
    return Bands(visit).at(std::size_t(level) - 1);
}

namespace {

// What a room of the league was like matters until all in it know their place there, and for a season after
// that.
void ForgetRooms(Visit& visit, PlayerId player) {
    Database& database = visit.store.database;
    for (const auto& room :
         database.Rows("SELECT season, level, room FROM league WHERE player = ? AND season < ?",
                       {player, SeasonOf(visit) - 1})) {
        const auto seats =
            database.Rows("SELECT player FROM league WHERE season = ? AND level = ? AND room = ?",
                          {room[0], room[1], room[2]});
        if (std::ranges::all_of(
                seats, [&](const auto& seat) { return visit.Of<SeasonState>(seat[0]).ended >= room[0]; }))
            database.Run("DELETE FROM league WHERE season = ? AND level = ? AND room = ?",
                         {room[0], room[1], room[2]});
    }
}

}

void EndSeason(Visit& visit, PlayerId player) {
    if (IsCompanion(visit, player)) return KeepRating(visit, player);
    const auto seat = SeatOf(visit, player, SeasonOf(visit) - 1);
    SeasonState& state = visit.Of<SeasonState>(player);
    // Also without a seat: a wrong clock may have noted a season that is still to come.
    if (CorrectAndTellIfPaid(visit, seat ? seat->season : 0, state.ended, state.paid)) return;
    NotePaid(seat->season, state.ended, state.paid);

    Profile& profile = visit.Of<Profile>(player);
    SeasonResult result{.season = seat->season,
                        .place = PlaceOf(StandingsOf(visit, *seat), player),
                        .level = seat->level,
                        .newLevel = seat->level,
                        .rating = profile.eloScore};
    const EPromotionType way = WayOf(visit, seat->level, result.place);
    if (way == EPromotionType::Promote) result.newLevel++;
    if (way == EPromotionType::Demote) result.newLevel--;
    profile.eloScore = RatingIn(visit, result.newLevel, profile.eloScore);
    Deeds& career = visit.Of<Deeds>(player);
    career.bestScore = std::max(career.bestScore, profile.eloScore);
    career.lastSeasonScore = result.rating;
    SendLetter(visit, player, Letter::SeasonResult, std::to_string(result.place));
    state.waiting.push_back(result);
    ForgetRooms(visit, player);
}

void NoteRating(Visit& visit, PlayerId player) {
    if (IsCompanion(visit, player)) return;
    const int season = SeasonOf(visit), rating = visit.Of<Profile>(player).eloScore;
    const int level = LeagueLevel(visit, player);
    const auto seat = SeatOf(visit, player, season);
    Database& database = visit.store.database;
    if (seat && seat->season == season && seat->level == level)
        database.Run("UPDATE league SET points = ?, at = ? WHERE player = ? AND season = ? AND points != ?1",
                     {rating, visit.now, player, season});
    else
        database.Run("INSERT OR REPLACE INTO league VALUES (?, ?, ?, ?, ?, ?)",
                     {player, season, level, FreeRoom(visit, season, level), rating, visit.now});
}

RankData LeagueRanking(Visit& visit) {
    EndSeason(visit, visit.me);
    const int season = SeasonOf(visit), level = LeagueLevel(visit, visit.me);
    auto seat = SeatOf(visit, visit.me, season);
    // Before the first match, players see where they could sit.
    if (!seat || seat->season != season) seat = {season, level, FreeRoom(visit, season, level)};
    const std::vector<Standing> standings = StandingsOf(visit, *seat);
    const auto describe = [&](const Standing& standing, int place) {
        return PlayerRankData{.rankPos = place,
                              .playerInfo = InfoOf(visit, standing.player),
                              .value = int(standing.points),
                              .promotionType = int(WayOf(visit, level, place)),
                              .eloCoin = CoinsFor(visit, level, place),
                              .level = level};
    };
    RankData ranking{
        .type = ERankType::Ladder, .timeRemain = SeasonLeft(visit), .isRiseAble = level < TopLevel(visit)};
    for (const Standing& standing : standings)
        ranking.rankList.push_back(describe(standing, int(ranking.rankList.size()) + 1));
    if (const auto before = SeatOf(visit, visit.me, season - 1); before && before->season == season - 1) {
        const std::vector<Standing> last = StandingsOf(visit, *before);
        for (std::size_t i = 0; i < std::min<std::size_t>(last.size(), 3); i++)
            ranking.lastTopThreeList.push_back(describe(last[i], int(i) + 1));
    }

    SeasonState& state = visit.Mine<SeasonState>();
    if (const int place = PlaceOf(standings, visit.me)) {
        ranking.selfData = ranking.rankList[std::size_t(place) - 1];
        if (state.seenSeason == season) ranking.selfData->lastRankPos = state.seenPlace;
        state.seenSeason = season;
        state.seenPlace = place;
    } else {
        ranking.selfData = PlayerRankData{.rankPos = -1,
                                          .playerInfo = InfoOf(visit, visit.me),
                                          .value = visit.Mine<Profile>().eloScore,
                                          .promotionType = int(EPromotionType::None),
                                          .level = level};
    }
    return ranking;
}

std::optional<SeasonRewardInfo> WelcomeToSeason(Visit& visit, int known) {
    constexpr std::int64_t kRepeated = 600; // seconds in which a request may arrive again
    EndSeason(visit, visit.me);
    SeasonState& state = visit.Mine<SeasonState>();
    const Profile& profile = visit.Mine<Profile>();
    const int season = SeasonOf(visit);
    if (!state.greeted) state.greeted = profile.lastDay ? SeasonOf(visit, profile.lastDay * kDay) : season;
    state.greeted = std::min(state.greeted, season); // later: the clock was wrong
    const bool isNew = state.greeted < season;
    if (state.waiting.empty() && !isNew) {
        const bool isRepeated =
            (state.toldIn == visit.caller.requestId && visit.now < state.toldAt + kRepeated) ||
            (known < season && SeasonOf(visit, state.toldAt) == season);
        return isRepeated ? state.told : std::nullopt;
    }
    state.greeted = season;

    const int level = LeagueLevel(visit, visit.me);
    SeasonRewardInfo info{.seasonEloScore = profile.eloScore, .lastLevel = level, .level = level};
    if (state.waiting.empty()) SendLetter(visit, visit.me, Letter::Season);
    for (const SeasonResult& result : std::exchange(state.waiting, {})) {
        info.seasonEloScore = result.rating;
        info.lastLevel = result.level;
        info.level = result.newLevel;
        info.rankPos = result.place;
        info.season = result.season;
        Given given = Give(visit, PrizesFor(visit, result.level, result.place));
        Collect(info.rewardList, std::move(given.items));
        for (BoxItem& chest : given.chests) Collect(info.rewardList, std::move(chest.items));
    }
    for (const RewardItem& item : info.rewardList) // for games that show it by itself
        if (item.type == ERewardItemType::Coin) info.rewardCoin = item.num;
    state.told = info;
    state.toldIn = visit.caller.requestId;
    state.toldAt = visit.now;
    return info;
}

void AddCompanion(Visit& visit, PlayerId partner, int rating) {
    auto& [leagues, secret] = visit.Of<Companions>(0);
    if (secret.empty()) secret = visit.store.NewId();
    if (IsCompanion(visit, partner)) return;
    leagues.resize(Bands(visit).size());
    leagues[std::size_t(BandOf(visit, rating)) - 1].push_back(partner);
}

bool IsCompanion(Visit& visit, PlayerId player) { return LeagueOfCompanion(visit, player) > 0; }

int RatingOf(Visit& visit, PlayerId player) { return RatingAt(visit, player, visit.now); }

}
