// For expectations that compare what two ways lead to: all that outlasts the windows that are open.
#pragma once
#include <string>

// What the servers have stored about the player, the settings, and whether the game goes on: a line for
// each.
std::string Lasting();
// Some words of each, from shortly before the place where they begin to differ.
std::string Difference(const std::string& one, const std::string& other);
