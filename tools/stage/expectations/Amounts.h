// Reads the numbers in texts, for expectations about prices.
#pragma once
#include "engine/scene/Object.h"

using Amounts = std::vector<std::int64_t>;

void ReadAmounts(const std::string& text, Amounts& amounts); // adds 1200 and 3 for "1,200 of 3"
Amounts AmountsOn(const engine::Object& shown);              // of all its texts
bool IsRealMoney(const std::string& text);                   // whether it has a price such as "$4.99"
