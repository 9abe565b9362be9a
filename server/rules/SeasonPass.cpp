#include "server/rules/SeasonPass.h"

#include "common/records/TokenAward.h"
#include "common/rules/PassLevels.h"
#include "engine/base/Text.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Mails.h"
#include "server/rules/Prizes.h"
#include "server/rules/Rows.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

struct PassSeason {
    int points = 0;
    bool isBought = false;
    std::vector<TokenAwardData> taken; // rewards: each level has one for everybody, and one for buyers
    FIELDS(points, isBought, taken)
};

struct SeasonPassState {
    static constexpr const char* kTopic = "season pass";
    std::map<std::string, PassSeason> seasons; // by number; a wrong clock may lead into others, and back
    FIELDS(seasons)
};

PassSeason& ThisSeason(Visit& visit, PlayerId player) {
    return visit.Of<SeasonPassState>(player).seasons[std::to_string(SeasonOf(visit))];
}

// By the level of this reward or, for the chest at the end, by all of them.
bool IsReached(const Visit& visit, const PassSeason& season, const TokenAwardData& award) {
    const auto& levels = visit.tables.GetAllData<PlacardData>();
    const int finished = PassProgressOf(levels, season.points).Finished();
    switch (TokenAwardType(award.awardType)) {
    case TokenAwardType::Free:
    case TokenAwardType::Buy:
        return award.id > 0 && award.id <= finished;
    case TokenAwardType::Box:
        return award.id == visit.tables.Global().tokenAdditionalReward && finished == int(levels.size());
    }
    return false; // whatever a game sends
}

EErrorCode MayTake(const Visit& visit, const PassSeason& season, const TokenAwardData& award) {
    if (!IsReached(visit, season, award)) return EErrorCode::LevelNotEnough;
    const auto type = TokenAwardType(award.awardType);
    const bool isForAll =
        type == TokenAwardType::Free || (type == TokenAwardType::Box && !visit.store.world.hasStore());
    if (!isForAll && !season.isBought) return EErrorCode::TokenNotBuy;
    return std::ranges::count(season.taken, award) ? EErrorCode::RepeatGetReward : EErrorCode::None;
}

Prizes PassPrizesOf(const Visit& visit, const TokenAwardData& award) {
    const auto type = TokenAwardType(award.awardType);
    if (type == TokenAwardType::Box) return {Prize::Chest(award.id)};
    return PrizesOf(RowOf<PlacardData>(visit.tables, award.id), type == TokenAwardType::Buy);
}

// Only for what MayTake allows.
std::vector<RewardItem> TakeAward(Visit& visit, PassSeason& season, const TokenAwardData& award) {
    season.taken.push_back(award);
    Given given = Give(visit, PassPrizesOf(visit, award));
    for (BoxItem& chest : given.chests) std::ranges::move(chest.items, std::back_inserter(given.items));
    return std::move(given.items);
}

ServerMsg<TokenRefreshResponse> TellPass(Visit& visit, const TokenRefreshRquest&) {
    const PassSeason& season = ThisSeason(visit, visit.me);
    return {.data = TokenRefreshResponse{season.taken, SeasonPassOf(visit), season.isBought}};
}

// Gives all that was asked for, or nothing: an error undoes what was given before.
ServerMsg<TokenAwardResponse> TakePassRewards(Visit& visit, const TokenAwardRquest& request) {
    PassSeason& season = ThisSeason(visit, visit.me);
    TokenAwardResponse reply;
    for (const TokenAwardData& award : request.awardIds) {
        if (const auto refusal = MayTake(visit, season, award); refusal != EErrorCode::None) return {refusal};
        reply.tokenAwards.push_back({award, TakeAward(visit, season, award)});
    }
    return {.data = std::move(reply)};
}

}

void CollectPoints(Visit& visit, PlayerId player, Deed deed, std::int64_t count) {
    constexpr int kPointsForWin = 100;
    if (deed == Deed::Win) ThisSeason(visit, player).points += kPointsForWin * int(count);
}

void GiveRestOfSeasonPass(Visit& visit) {
    int given = 0;
    std::vector<RewardItem> all;
    const auto take = [&](PassSeason& season, TokenAwardType type, int id) {
        const TokenAwardData award{int(type), id};
        if (MayTake(visit, season, award) != EErrorCode::None) return;
        std::ranges::move(TakeAward(visit, season, award), std::back_inserter(all));
        given++;
    };
    const int present = SeasonOf(visit);
    for (auto& [number, season] : visit.Mine<SeasonPassState>().seasons) {
        const bool isOver = engine::ParseNumber<int>(number).value_or(present) < present;
        if (!isOver) continue;
        for (const PlacardData& level : visit.tables.GetAllData<PlacardData>())
            for (TokenAwardType type : {TokenAwardType::Free, TokenAwardType::Buy})
                take(season, type, level.id);
        take(season, TokenAwardType::Box, visit.tables.Global().tokenAdditionalReward);
    }
    if (given) SendLetter(visit, visit.me, Letter::SeasonPass, std::to_string(given), all);
}

void BuySeasonPass(Visit& visit) {
    auto& seasons = visit.Mine<SeasonPassState>().seasons;
    int season = SeasonOf(visit);
    while (seasons[std::to_string(season)].isBought) season++;
    seasons[std::to_string(season)].isBought = true;
}

TokenInfo SeasonPassOf(Visit& visit) {
    return {.tokenVitality = ThisSeason(visit, visit.me).points,
            .tokenSeasonTime = float(SeasonLeft(visit)),
            .tokenSeasonId = SeasonOf(visit)};
}

static constexpr Route kSeasonPassRoutes[] = {
    {"TokenRefresh", Kind::Asks, Follow<TellPass>},
    {"TokenAward", Kind::Changes, Follow<TakePassRewards>},
};
Routes SeasonPassRoutes() { return kSeasonPassRoutes; }

}
