#pragma once
#include "tools/stage/StageServers.h"

// Whether the lobby is in front, and nothing of the player's money is on its way.
bool IsLobbyQuiet();
// While it is: how the lobby, the game and the server differ in what the player has. Empty if they agree, or
// if no top bar shows it.
std::string DifferenceOfBalances(const StageServers::Money& onServer);
