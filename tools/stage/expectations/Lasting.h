// For expectations that compare what two ways lead to: all that outlasts the windows that are open.
#pragma once
#include <functional>
#include <optional>
#include <string>

// What the servers have stored about the player, the settings, and whether the game goes on: a line for each.
std::string Lasting();

struct Outcome {
    std::string seen; // one line
    std::string lasting;
    bool operator==(const Outcome&) const = default;
};
// What comes of `act` when it is only supposed (see Suppose.h). It returns what is seen then; when that is
// nothing, or `act` can't be tried, there is no outcome.
std::optional<Outcome> SupposedOutcome(const std::function<std::optional<std::string>()>& act);

// Some words of each, from shortly before the place where they begin to differ.
std::string Difference(const std::string& one, const std::string& other);
