#include "game/ui/cells/CupPrizes.h"

#include "common/tables/MatchTables.h"
#include "game/ui/framework/GameUtil.h"

namespace game {

bool ShowCupPrizes(const TournamentConfigData& cup, int stage, UICommonItemView_S& money,
                   UICommonItemView_S& equipment) {
    const auto at = std::size_t(stage);
    if (std::min({cup.winCurrencyType.size(), cup.winCurrencyNum.size(), cup.rewardQuality.size(),
                  cup.rewardEquipNum.size()}) <= at)
        return false;
    money.SetCurrency(cup.winCurrencyType[at], cup.winCurrencyNum[at]);
    const int quality = int(cup.rewardQuality[at]), number = cup.rewardEquipNum[at];
    GameUtil::GetSystemItemType(ESystemType::Tournament) == ESystemItemType{}
        ? equipment.SetCard(quality, number)
        : equipment.SetFragment(quality, number);
    return true;
}

}
