// What the device may tell the player while the game is closed: messages from servers, and a reminder.
#pragma once
#include "engine/base/Entity.h"

#include <string>

namespace game {

class Notifications : public engine::Entity {
public:
    void Begin(); // once, at the start of the game

private:
    void AskForIds(); // by which servers find the device
    void OnIdsAvailable(const std::string& playerId, const std::string& pushToken);

    int answers = 0; // of the push service, which at first may have no ids
};

}
