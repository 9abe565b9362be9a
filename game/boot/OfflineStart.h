#pragma once

namespace game {

// In place of signing in, until there is a server to sign in to: a new player's balls and pins, and the map
// of single levels. Call it once the first scene is there.
void StartOffline();

// The tables and a new player's state without a running game: to look at windows and to test them. A single
// level is about to be played.
class SampleGame {
public:
    SampleGame();
    ~SampleGame();
};

}
