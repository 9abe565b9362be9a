#include "tools/stage/expectations/Amounts.h"

#include "engine/canvas/Text.h"

#include <regex>

void ReadAmounts(const std::string& text, Amounts& amounts) {
    std::string digits;
    for (std::size_t i = 0; i <= text.size(); i++) {
        const auto isDigit = [&](std::size_t at) {
            return at < text.size() && text[at] >= '0' && text[at] <= '9';
        };
        if (isDigit(i))
            digits += text[i];
        else if (!digits.empty() && !(text[i] == ',' && isDigit(i + 1)))
            amounts.push_back(std::atoll(std::exchange(digits, {}).c_str()));
    }
}

Amounts AmountsOn(const engine::Object& shown) {
    Amounts amounts;
    for (const engine::Text* text : shown.AllInChildren<engine::Text>(false))
        ReadAmounts(text->Shown(), amounts);
    return amounts;
}

bool IsRealMoney(const std::string& text) {
    static const std::regex price(R"((\$|€|£|¥) ?[0-9])");
    return std::regex_search(text, price);
}
