// Reads the numbers in texts, for expectations about prices.
#pragma once
#include "engine/scene/Object.h"

using Amounts = std::vector<std::int64_t>;

Amounts AmountsOn(const engine::Object& shown); // in all its texts: 1200 and 3 for "1,200 of 3"
bool IsRealMoney(const std::string& text);      // whether it has a price such as "$4.99"
