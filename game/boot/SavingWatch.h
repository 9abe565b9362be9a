#pragma once
#include <memory>

namespace game {

// Saves what waits for it, again and again where that fails, and then tells the player.
class SavingWatch {
public:
    void Update(); // once a frame

private:
    double next = 0; // real time
    bool wasQuiet = false;
    std::shared_ptr<bool> isTold = std::make_shared<bool>(false); // and the player has answered
};

}
