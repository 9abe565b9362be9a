/*
 * Applies a match result to the player's data in two layers. The overload that returns bool serves
 * any match: it offers the result to Match() and, once that accepts it, counts the match, pays the
 * rewards and tells Cups(). The other overload repacks an online reply for it, stops if it returns
 * false, and then copies the values that only such a reply has.
 */
#include "game/api/StoreMatchResult.h"

#include "common/records/MatchFrames.h"
#include "common/records/MatchRecords.h"
#include "common/rules/Unlocks.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/TokenManager.h"

namespace game::BattleRequests {

bool StoreMatchResult(const MatchResultResponse& result) {
    // This must stay first: the steps below add to counts, score and money, so a second run would
    // pay twice.
    if (!Match().StoreMatchResult(result)) return false;
    if (CountsAsPlayed(result)) Player().matchCount++;
    Player().FirstFreeOpenCard = false;          // it belonged to the last result
    Match().RecordBeforeMatchResultPlayerInfo(); // before the rewards change it
    // The presence of soloRewardInfo decides, not the match type. When it is set, tourRewardList
    // is not read.
    if (const auto& won = result.soloRewardInfo) {
        const bool isOwnScore = Match().matchType == EMatchType::Solo; // elsewhere, the club gets it
        if (isOwnScore) Player().AddEloScore(won->winScore);
        if (won->currencyType == CurrencyType::Coin)
            Player().AddCoin(won->winNum);
        else
            Player().AddCash(won->winNum);
    } else {
        Player().GetRewardItem(result.tourRewardList);
    }
    if (Match().matchType == EMatchType::Tournament && result.counts)
        Cups().UpdateTournamentMatchResult(result.win);
    return true;
}

void StoreMatchResult(const MatchResultResponseData& result) {
    // An absent tourRewardList becomes an empty list here, because the shared record has no
    // optional for it.
    if (!StoreMatchResult(
            MatchResultResponse{.win = result.win,
                                .counts = result.counts,
                                .soloRewardInfo = result.soloRewardInfo,
                                .tourRewardList = result.tourRewardList.value_or(std::vector<RewardItem>{}),
                                .opponentEloScore = result.opponentEloScore,
                                .bigWinTotalReward = result.bigWinTotalReward,
                                .scores = result.scores,
                                .isShort = result.isShort}))
        return;
    UserInfoKeeper& player = Player();
    if (result.eloSceneList && player.IsInLeague()) player.RefreshEloSceneList(*result.eloSceneList);
    if (Match().matchType != EMatchType::Solo) return;
    player.UsedNormalCardCount = result.soloFreeAwardCount;
    player.MaxFreeAwardCount = result.soloMaxCount;
    player.NormalCardColdTime = Countdown(result.coldTime);
    player.MatchAdAwardCount = result.adAwardCount;
    player.MatchAdAwardMaxCount = result.adAwardMaxCount;
    player.IsAdCountLimit = result.isLimit;
    // After a defeat, FirstFreeOpenCard stays false, as the shared overload left it. It can be set
    // only here, after that call.
    if (!result.win) return;
    if (result.tokenInfo) Pass().SetTokenInfo(*result.tokenInfo);
    player.FirstFreeOpenCard = result.firstFreeOpenCard;
}

}
