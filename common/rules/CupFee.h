// What it costs to play a cup (in tables "tournament") once more after the free time.
#pragma once
#include "common/tables/MatchTables.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Text.h"

#include <cmath>

namespace game {

struct CupFee {
    CostType type{};
    int amount = 0; // for real money an IdentifierData id
};

// Some cups cost real money, which is paid in an app store. Where there is no store, the fee is cash instead.
// `product`: what the store would sell; without a row or price, it counts as a dollar.
inline CupFee FeeOf(const TournamentConfigData& cup, const IdentifierData* product, bool hasStore) {
    constexpr double kCashForADollar = 60;
    if (cup.entryFeeType != CostType::CP || hasStore) return {cup.entryFeeType, cup.entryFee};
    const double dollars = engine::ParseNumber<double>(product ? product->price : "").value_or(1);
    const int tens = int(std::lround(dollars * kCashForADollar / 10));
    return {CostType::Cash, tens * 10};
}

}
