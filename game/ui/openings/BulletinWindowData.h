// What the window with a message from the makers is opened with.
#pragma once
#include "common/records/ServerConfigRecords.h"

namespace game {

enum class EBulletinType {
    PauseServer, // the server rests: the game quits when the player has read why
    Game         // news; the game goes on
};

struct BulletinWindowData {
    GameBulletin bulletin;
    EBulletinType type{};
};

}
