// Finds opponents for games that play over HTTP, since they have no connection to the match server.
#pragma once

namespace game::server {

struct Store;

// Begins a match for the first two that suit each other. Call it several times a second.
void PairHttpSearches(Store& store);

}
