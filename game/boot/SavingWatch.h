#pragma once
#include <memory>
#include <string>

namespace game {

// Saves what waits for it, again and again where that fails, and then tells the player.
class SavingWatch {
public:
    void Update(); // once a frame

private:
    void Tell(const std::string& trouble) const;

    double nextLook = 0;   // on the real-time clock
    bool wasQuiet = false; // in the last frame, a search or a match was under way
    // The trouble of which the player has read; empty while there is none. The message that tells of it has a
    // share in this, since it may stay longer than this object.
    std::shared_ptr<std::string> told = std::make_shared<std::string>();
};

}
