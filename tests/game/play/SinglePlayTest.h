// Single levels in the whole game, without a picture.
#pragma once
#include "tests/game/play/PlayTest.h"

namespace game {

class SinglePlayTest : public PlayTest {
protected:
    // Whatever the game's own first level is, here it has three rounds to 18 points, and an obstacle in the
    // second one. The map of levels lies open.
    SinglePlayTest();

    static SinglePlay& Play() { return *Module<SinglePlay>::Instance(); }
    static LevelConfig& FirstLevel();      // as the game has read it
    static void StartLevel(int level = 0); // up to the choice of balls for the first throw
    static void Bowl(int pins);            // a throw that fells so many, without the time that it takes
    static float MusicVolume();            // as it is heard, without that of the settings
    static std::vector<engine::Object*> Obstacles(); // on the lane

    static constexpr engine::Vec2 kStraight{270, 60}; // where a finger pulls the ball for a straight throw
};

}
