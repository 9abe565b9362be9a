#pragma once
#include "game/net/records/Enums.h"

namespace game {

enum class EShopPage { Package, Box, Currency, UpgradeMaterial };

struct ShopWindowData {
    EShopPage page{};
    CurrencyType currencyType{};
};

}
