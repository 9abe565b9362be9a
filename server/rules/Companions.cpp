#include "server/rules/Companions.h"

#include "engine/base/Digest.h"
#include "engine/base/Log.h"
#include "server/rules/Belongings.h"
#include "server/rules/Leagues.h"
#include "server/rules/Times.h"

#include <cstring>

namespace game::server {

namespace {

struct Companions { // of all leagues; a record of player 0, who is nobody
    static constexpr const char* kTopic = "league companions";
    std::vector<std::vector<PlayerId>> leagues; // lowest first
    std::string secret;                         // decides how their ratings move
    FIELDS(leagues, secret)
};

int LeagueOfCompanion(Visit& visit, PlayerId player) { // from 1; 0: isn't one
    const auto& leagues = visit.Of<Companions>(0).leagues;
    const auto mine = std::ranges::find_if(
        leagues, [&](const auto& league) { return std::ranges::find(league, player) != league.end(); });
    return mine == leagues.end() ? 0 : int(mine - leagues.begin()) + 1;
}

}

void AddCompanion(Visit& visit, PlayerId partner, int rating) {
    Companions& companions = visit.Of<Companions>(0);
    if (companions.secret.empty()) companions.secret = visit.store.NewId();
    companions.leagues.resize(std::size_t(TopLeague(visit))); // an update may have others
    if (IsCompanion(visit, partner)) return;
    companions.leagues[std::size_t(LeagueByRating(visit, rating)) - 1].push_back(partner);
}

bool IsCompanion(Visit& visit, PlayerId player) { return LeagueOfCompanion(visit, player) > 0; }

std::vector<PlayerId> CompanionsIn(Visit& visit, int level) {
    const auto& leagues = visit.Of<Companions>(0).leagues;
    return level <= int(leagues.size()) ? leagues[std::size_t(level) - 1] : std::vector<PlayerId>();
}

namespace {

struct FormerRating {
    int rating = 0;
    std::int64_t until = 0; // a season's end
    FIELDS(rating, until)
};
struct FormerRatings {
    static constexpr const char* kTopic = "former ratings";
    std::vector<FormerRating> all; // the latest last
    FIELDS(all)
};

// From 0 to 1; the same each time it is asked for.
double ChanceOf(Visit& visit, PlayerId player, std::int64_t day) {
    const std::string drawn = engine::Digest(
        engine::DigestKind::Sha256, engine::Concat(visit.Of<Companions>(0).secret, ' ', player, ' ', day));
    std::uint32_t number = 0;
    std::memcpy(&number, drawn.data(), sizeof number);
    return number / 4294967296.0;
}

// What the companion has gained in other matches: another amount each day, and in between on the way there.
int GainedElsewhere(Visit& visit, PlayerId companion, std::int64_t at) {
    constexpr double kMostPoints = 80;
    const std::int64_t day = at / kDay;
    const double partOfDay = double(at % kDay) / double(kDay);
    const auto gained = [&](std::int64_t on) { return kMostPoints * ChanceOf(visit, companion, on); };
    return int(std::lerp(gained(day), gained(day + 1), partOfDay));
}

}

int RatingOf(Visit& visit, PlayerId player) { return RatingAt(visit, player, visit.now); }

int RatingAt(Visit& visit, PlayerId player, std::int64_t at) {
    int rating = visit.Of<Profile>(player).eloScore;
    const int level = LeagueOfCompanion(visit, player);
    if (level == 0) return rating;
    const auto& former = visit.Of<FormerRatings>(player).all;
    const auto then = std::ranges::lower_bound(former, at, {}, &FormerRating::until);
    if (then != former.end() && then->until <= visit.now) rating = then->rating; // later: the clock was wrong
    rating += GainedElsewhere(visit, player, at);
    const int least = LowestRating(visit, level);
    return level < TopLeague(visit) ? std::clamp(rating, least, LowestRating(visit, level + 1) - 1)
                                    : std::max(rating, least);
}

void KeepRatingOfLastSeason(Visit& visit, PlayerId companion) {
    constexpr std::size_t kMost = 20;
    const std::int64_t ended = SeasonBegins(visit, SeasonOf(visit));
    auto& former = visit.Of<FormerRatings>(companion).all;
    std::erase_if(former, [&](const FormerRating& each) { return each.until > ended; }); // a wrong clock's
    if (!former.empty() && former.back().until >= ended) return;
    if (former.size() == kMost) former.erase(former.begin());
    former.push_back({visit.Of<Profile>(companion).eloScore, ended});
}

}
