// The app store.
#pragma once
#include <map>
#include <string>

namespace game {

class SDKHelper {
public:
    // "€0.99?990000?EUR": as the store shows it, in millionths, and its currency. Empty until the store says.
    static std::string GetPrice(const std::string& productId) {
        auto price = prices.find(productId);
        return price == prices.end() ? "" : price->second;
    }
    static inline std::map<std::string, std::string> prices;
};

}
