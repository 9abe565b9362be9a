// The numbers that stand in texts.
#pragma once
#include "engine/scene/Object.h"

using Amounts = std::vector<std::int64_t>;

void ReadAmounts(const std::string& text, Amounts& amounts); // "1,200 of 3" has 1200 and 3
Amounts AmountsOn(const engine::Object& shown);
bool IsRealMoney(const std::string& text); // "$4.99"
