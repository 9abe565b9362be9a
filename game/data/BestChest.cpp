/*
 * Rates a chest by how many balls or shards of one class it can be expected to give for a coin,
 * and picks the highest rate. BestChestFor compares the shop's offers through Yield, which reads
 * what is inside from the BoxData row.
 */
#include "game/data/BestChest.h"

#include "common/tables/RewardTables.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/ShopDataKeeper.h"

#include <numeric>

namespace game {

namespace {

// A class past the end of the list counts as 0, so a list may be short.
int At(const std::vector<int>& list, EquipQuality quality) {
    return std::size_t(quality) < list.size() ? list[std::size_t(quality)] : 0;
}

// How many of them come for a coin.
double Yield(const ShopData& sold, EquipQuality quality, ESought sought) {
    constexpr double kCoinsForCash = 200;
    const auto* box = FindRow<BoxData>(sold.itemId);
    if (!box || sold.costType == CostType::CP || sold.cost <= 0) return 0;
    const bool isBall = sought == ESought::Balls;
    const double price = sold.cost * (sold.costType == CostType::Cash ? kCoinsForCash : 1);
    if (box->type == BoxType::FixedBox) return isBall ? At(box->ballNum, quality) / price : 0;
    double all = 0;
    for (const auto* odds : {&box->ballOdds, &box->pinOdds, &box->materialOdds, &box->ballPiecesOdds})
        all += std::accumulate(odds->begin(), odds->end(), 0);
    const double wanted = isBall ? At(box->ballOdds, quality)
                                 : At(box->ballPiecesOdds, quality) * At(box->ballPiecesNum, quality);
    // At least one draw is counted. Odds of 20 in 100 at a price of 400 give 1 * 20 / 100 / 400 =
    // 0.0005.
    return all > 0 ? std::max(1, box->times) * wanted / all / price : 0;
}

}

const ShopData* BestChestFor(EquipQuality quality, ESought sought) {
    const ShopData* best = FindRow<ShopData>(kEquipmentChest);
    const auto shop = Module<ShopDataKeeper>::Instance();
    if (!shop) return best;
    // The equipment chest is the one to beat, and a tie keeps the earlier choice.
    for (const ShopBox& offered : shop->shopBoxList())
        if (const auto* row = FindRow<ShopData>(offered.id))
            if (!best || Yield(*row, quality, sought) > Yield(*best, quality, sought)) best = row;
    return best;
}

}
