#include "tools/stage/expectations/Amounts.h"

#include "engine/canvas/Text.h"

#include <regex>

Amounts AmountsOn(const engine::Object& shown) {
    static const std::regex number("[0-9]+(,[0-9]+)*");
    Amounts amounts;
    for (const engine::Text* text : shown.AllInChildren<engine::Text>(false)) {
        const std::string words = text->Shown();
        for (std::sregex_iterator found(words.begin(), words.end(), number), end; found != end; ++found) {
            std::string digits = found->str();
            std::erase(digits, ',');
            amounts.push_back(std::atoll(digits.c_str()));
        }
    }
    return amounts;
}

bool IsRealMoney(const std::string& text) {
    static const std::regex price(R"((\$|€|£|¥) ?[0-9])");
    return std::regex_search(text, price);
}
