// What lasts beyond a window: what the servers have stored about the player, the settings, and whether the
// game goes on. A line for each.
#pragma once
#include <string>

std::string Lasting();
// Where two of them part.
std::string Difference(const std::string& one, const std::string& other);
