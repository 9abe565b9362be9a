#include "server/rules/Bets.h"

#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Matches.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

struct BetHistory {
    static constexpr const char* kTopic = "bets";
    std::int64_t won = 0;            // ever
    std::int64_t day = 0, taken = 0; // from sparring partners on that day, less what they have won
    FIELDS(won, day, taken)
};

std::int64_t& FromPartnersToday(Visit& visit, PlayerId player) {
    BetHistory& bets = visit.Of<BetHistory>(player);
    if (bets.day != Today(visit)) bets.taken = 0;
    bets.day = Today(visit);
    return bets.taken;
}

}

std::int64_t PayBet(Visit& visit, const MatchPlan& plan, const MatchResultResponseData& result) {
    const bool hasWon = result.counts && result.win, hasLost = result.counts && !result.win;
    std::int64_t coins = hasLost ? 0 : plan.fee;
    if (hasWon) coins += plan.fee;
    visit.Mine<Wallet>().coin += coins;
    if (plan.IsAgainstPartner(visit.me))
        FromPartnersToday(visit, visit.me) += coins - plan.fee;
    else if (hasLost)
        NoteLoss(visit, visit.me, plan.fee);
    if (hasLost) Did(visit, visit.me, Deed::CoinSpent, plan.fee);
    if (hasWon) {
        visit.Mine<BetHistory>().won += plan.fee;
        Did(visit, visit.me, Deed::CoinWon, plan.fee);
    }
    return coins;
}

std::int64_t WonInBets(Visit& visit) { return visit.Mine<BetHistory>().won; }

double TakenFromPartners(Visit& visit, PlayerId player) {
    const std::int64_t most = MostInBets(visit, player);
    return most > 0 ? double(FromPartnersToday(visit, player)) / double(most) : 0;
}

std::int64_t BetOfPartner(Visit& visit, PlayerId player, std::int64_t playersBet) {
    const std::int64_t left = MostInBets(visit, player) - FromPartnersToday(visit, player);
    return std::min(playersBet, std::max(left, LowestBet(visit)));
}

}
