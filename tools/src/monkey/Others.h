// Other players, who do things with this one at any moment: take them into a club, remove or promote them,
// ask to be their friend, challenge them.
#pragma once
#include "server/core/Servers.h"

#include <random>
#include <string>

// Tells what has been done.
std::string Meddle(game::server::Servers& servers, game::server::PlayerId player, std::mt19937& random);
