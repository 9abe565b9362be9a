// For tests, and for tools that draw windows.
#pragma once

namespace game {

// As long as it exists, there are the tables and services that windows need, though no game is running. The
// player has played for weeks, and is about to play a single level.
class SampleGame {
public:
    SampleGame();

private:
    struct Modules { // end also if the rest can't be set up
        Modules();
        ~Modules();
        Modules(const Modules&) = delete;
    } modules;
};

}
