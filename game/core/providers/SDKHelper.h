// Prices in the player's own currency, as the app store has told them.
#pragma once
#include <map>
#include <string>

namespace game {

class SDKHelper {
public:
    // "€0.99?990000?EUR": the price as players read it, in millionths, and its currency. Empty until the
    // store has told it.
    static std::string GetPrice(const std::string& productId) {
        const auto price = prices.find(productId);
        return price == prices.end() ? "" : price->second;
    }
    static inline std::map<std::string, std::string> prices; // by product; the store's service fills it
};

}
