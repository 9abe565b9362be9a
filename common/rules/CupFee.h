// What another run of a cup costs, once the free one is over.
#pragma once
#include "common/tables/MatchTables.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Text.h"

#include <cmath>

namespace game {

struct CupFee {
    CostType type{};
    int amount = 0;
};

// Entries that a store sells cost cash where there is none. `product`: what it would sell, if anything.
inline CupFee FeeOf(const TournamentConfigData& cup, const IdentifierData* product, bool hasStore) {
    constexpr double kDollar = 60; // in cash
    if (cup.entryFeeType != CostType::CP || hasStore) return {cup.entryFeeType, cup.entryFee};
    const double price = engine::ParseNumber<double>(product ? product->price : "").value_or(1);
    return {CostType::Cash, int(std::lround(price * kDollar / 10)) * 10};
}

}
