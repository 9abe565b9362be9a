// Other players, who do things with the monkey's player at any moment: take them into a club, remove or
// promote them, ask to be their friend, challenge them.
#pragma once
#include "server/core/Servers.h"

#include <random>
#include <string>

// Does one such thing on the server, drawn at random, and tells what: "taken into a club".
std::string Meddle(game::server::Servers& servers, game::server::PlayerId player, std::mt19937& random);
