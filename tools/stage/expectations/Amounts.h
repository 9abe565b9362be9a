// Reads the numbers in texts, for expectations about prices.
#pragma once
#include "engine/scene/Object.h"

using Amounts = std::vector<std::int64_t>;

Amounts AmountsOn(const engine::Object& shown); // all numbers in its texts
bool IsRealMoney(const std::string& text);      // whether it has a price such as "$4.99"
