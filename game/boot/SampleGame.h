#pragma once

namespace game {

// The tables and the state of somebody who has played for weeks, without a running game: to look at windows
// and to test them. A single level is about to be played.
class SampleGame {
public:
    SampleGame();
    ~SampleGame();
};

}
