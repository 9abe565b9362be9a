/*
 * Shows what a match has changed for the player, on two chips: one for rating or club points, one
 * for coins or cash. Show reads the result from MatchInfoKeeper and picks the chips by match type.
 * It leaves a chip that the type doesn't use as it was, so Hide has to clear the results of an
 * earlier match first.
 */
#include "game/match/ResultGains.h"

#include "common/rules/LadderPoints.h"
#include "common/tables/ShopTables.h"
#include "engine/scene/Layout.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/PerttyManager.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ResultGains)

static std::string Signed(std::int64_t change) { // "+1,200"
    // The sign is added by hand to the absolute value, and zero gets none.
    const std::string number = GameUtil::FormatCurrency(std::abs(change));
    if (change == 0) return number;
    return (change > 0 ? "+" : "-") + number;
}

void ResultGains::Hide() {
    eloChip->SetActive(false);
    coinChip->SetActive(false);
}

void ResultGains::Show() {
    const EMatchType type = Match().matchType;
    const auto& reward = Match().matchResult->soloRewardInfo;
    if (type == EMatchType::Solo && reward) ShowRatingChange(reward->winScore);
    if (type == EMatchType::FriendChallenge && reward && reward->winScore > 0)
        ShowClubPoints(reward->winScore);
    if (type == EMatchType::Solo || type == EMatchType::BigWin) ShowCurrency();
}

void ResultGains::ShowLeague(int id) { eloIcon->SetSprite(GameResManager::GetEloIconById(id)); }

void ResultGains::ShowRatingChange(int change) {
    eloChip->SetActive(Match().matchResult->counts);
    eloChange->SetText(Signed(change));
    ApplyStyle(*eloChip, change > 0 ? "change-up" : "change-down");
}
// Puts the club's picture in eloIcon, where ShowLeague puts the league's. ShowRatingChange doesn't
// set the icon, so ShowLeague must run again before a rating is shown.
void ResultGains::ShowClubPoints(int points) {
    const auto& club = Clubs().CurClubInfo;
    eloChip->SetActive(true);
    eloIcon->SetSprite(GameResManager::GetClubSprite(club ? club->clubIcon : 0));
    eloChange->SetText(Signed(points));
    ApplyStyle(*eloChip, "change-up");
}

// The coins or the cash that the match has brought or cost.
void ResultGains::ShowCurrency() {
    const auto& reward = Match().matchResult->soloRewardInfo;
    // A change of zero hides the chip, but ShowLostBet may turn it on again.
    coinChip->SetActive(reward && reward->winNum != 0);
    if (!reward) return;
    if (reward->winNum == 0) return ShowLostBet();
    coinIcon->SetSprite(GameResManager::GetCurrencySprite(reward->currencyType));
    ApplyStyle(*coinChip, reward->winNum > 0 ? "change-coins" : "change-down");
    // winNum already contains both bonuses, so they are taken out of the first number and shown
    // behind it. With winNum 600 and bonuses of 60 and 40, the text is "+500 +100".
    const std::int64_t bonus = SubscriptionBonus() + reward->coinBonus;
    std::string text = Signed(reward->winNum - bonus);
    if (bonus > 0) text += " +" + GameUtil::FormatCurrency(bonus);
    // These two only set the size of the letters.
    ApplyStyle(*coinChip, bonus > 0 ? "coins-and-bonus" : "coins-plain");
    coinChange->SetText(text);
}

// The server doesn't count it among the changes, since it was paid when the match began.
void ResultGains::ShowLostBet() {
    // Only a lost BigWin match with a bet gets this far: a bet of 200 shows as "-200".
    if (Match().matchType != EMatchType::BigWin || Match().matchResult->win || Match().betCoin <= 0) return;
    coinChip->SetActive(true);
    coinIcon->SetSprite(GameResManager::GetCurrencySprite(CurrencyType::Coin));
    ApplyStyle(*coinChip, "change-down");
    coinChange->SetText(Signed(-Match().betCoin));
}

// The part of the prize that only subscribers get. There must be a soloRewardInfo.
int ResultGains::SubscriptionBonus() {
    const auto* lane = FindRow<SceneConfigData>(Match().sceneId);
    const auto* benefits = FindRow<SubscriptionData>(0);
    if (Match().matchType != EMatchType::Solo || !Match().matchResult->win || !lane || !benefits) return 0;
    const MatchRewardInfo& reward = *Match().matchResult->soloRewardInfo;
    const bool isPrize = reward.winNum > 0 && !reward.cardItems.empty(); // not just the fee, given back
    if (!isPrize || !Perks().IsSubscription()) return 0;
    // Adding 99 before the whole-number division rounds up: 15 percent of a pot of 250 gives 3849
    // / 100, so 38, while an exact 30 stays 30.
    return int((PotOf(*lane) * benefits->ladderWinCoins + 99) / 100); // a percentage, rounded up
}

}
