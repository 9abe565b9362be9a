#pragma once
#include "tools/stage/StageServers.h"

// Whether the lobby is in front, and nothing of the player's money is on its way.
bool IsLobbyQuiet();
// How lobby, game and server differ then in the player's money. Empty if they agree, or no top bar shows it.
std::string DifferenceOfBalances(const StageServers::Money& onServer);
