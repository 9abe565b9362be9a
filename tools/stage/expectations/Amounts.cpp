/*
 * Collects the numbers from an object's texts into one list, text after text, and tells by a
 * regular expression whether a string holds a price. A decimal point ends a number, so "4.99"
 * yields 4 and 99.
 */
#include "tools/stage/expectations/Amounts.h"

#include "engine/canvas/Text.h"

#include <regex>

// Adds 1200 and 3 for "1,200 of 3".
static void ReadAmounts(const std::string& text, Amounts& amounts) {
    const auto isDigit = [&](std::size_t at) {
        return at < text.size() && text[at] >= '0' && text[at] <= '9';
    };
    std::string digits;                              // of the number that is being read
    for (std::size_t i = 0; i <= text.size(); i++) { // the text's end also ends a number
        if (isDigit(i)) {
            digits += text[i];
            continue;
        }
        const bool isInNumber = text[i] == ',' && isDigit(i + 1); // as in "1,200"
        if (digits.empty() || isInNumber) continue;
        amounts.push_back(std::atoll(digits.c_str()));
        digits.clear();
    }
}

Amounts AmountsOn(const engine::Object& shown) {
    Amounts amounts;
    for (const engine::Text* text : shown.AllInChildren<engine::Text>(false))
        ReadAmounts(text->Shown(), amounts);
    return amounts;
}

bool IsRealMoney(const std::string& text) {
    // The signs are alternatives and not a bracket class, since in UTF-8 all but the dollar take
    // several bytes. One must stand before the digit.
    static const std::regex price(R"((\$|€|£|¥) ?[0-9])");
    return std::regex_search(text, price);
}
