#pragma once

namespace game {

// The tables and a new player's state without a running game: to look at windows and to test them. A single
// level is about to be played.
class SampleGame {
public:
    SampleGame();
    ~SampleGame();
};

}
