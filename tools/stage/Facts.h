// What the game knows of the player who is signed in: the same as a new sign-in would tell.
#pragma once
#include <string>
#include <vector>

// Sorted. Friends and clubs also change when others do something, which a game hears of a little later.
std::vector<std::string> KnownFacts(bool withOthers = true);
// Names each one that has changed: "coins 5 -> coins 7". Empty: none.
std::string Difference(const std::vector<std::string>& before, const std::vector<std::string>& after);
