// What the game knows of the player who is signed in: coins, balls, friends and so on, each in a line such
// as "coins 5". A new sign-in would tell the same, and checks see to that.
#pragma once
#include <string>
#include <vector>

// Sorted. `withOthers`: also friends and clubs. These change when others do something, of which a game
// hears a little later.
std::vector<std::string> KnownFacts(bool withOthers = true);
// The lines that have changed: "coins 5 -> coins 7". Empty when none has.
std::string Difference(const std::vector<std::string>& before, const std::vector<std::string>& after);
