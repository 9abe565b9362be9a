/*
 * Fills two cells from the row of a cup: the money of a stage, and cards or fragments of its
 * class, depending on what the tournament system gives.
 */
#include "game/ui/cells/CupPrizes.h"

#include "common/tables/MatchTables.h"
#include "game/ui/framework/GameUtil.h"

namespace game {

bool ShowCupPrizes(const TournamentConfigData& cup, int stage, UICommonItemView_S& money,
                   UICommonItemView_S& equipment) {
    const auto at = std::size_t(stage);
    // The four lists run in parallel, so the shortest sets the limit. A negative stage becomes a
    // huge index and is refused too.
    const std::size_t stages = std::min({cup.winCurrencyType.size(), cup.winCurrencyNum.size(),
                                         cup.rewardQuality.size(), cup.rewardEquipNum.size()});
    if (at >= stages) return false;
    money.SetCurrency(cup.winCurrencyType[at], cup.winCurrencyNum[at]);
    const int quality = int(cup.rewardQuality[at]), number = cup.rewardEquipNum[at];
    const bool givesBalls = GameUtil::GetSystemItemType(ESystemType::Tournament) == ESystemItemType::Ball;
    if (givesBalls)
        equipment.SetCard(quality, number);
    else
        equipment.SetFragment(quality, number);
    return true;
}

}
