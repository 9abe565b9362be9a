// Prices in the player's own currency, as the app store has told them.
#pragma once
#include "engine/base/Concat.h"

#include <map>
#include <string>

namespace game {

class SDKHelper {
public:
    // "€0.99?990000?EUR": the price as players read it, in millionths, and its currency. Empty until the
    // store has told it. Whoever shows prices cuts it apart, and takes the table's price if that fails.
    static std::string GetPrice(const std::string& productId) {
        const auto price = prices.find(productId);
        return price == prices.end() ? "" : price->second;
    }
    static void SetPrice(const std::string& productId, const std::string& text, std::int64_t millionths,
                         const std::string& currency) {
        prices[productId] = engine::Concat(text, '?', millionths, '?', currency);
    }
    static inline std::map<std::string, std::string> prices; // by product; SetPrice fills it
};

}
