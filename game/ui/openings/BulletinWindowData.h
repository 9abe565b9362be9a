#pragma once
#include "common/records/ServerConfigRecords.h"

namespace game {

enum class EBulletinType { PauseServer, Game };

struct BulletinWindowData {
    GameBulletin bulletin;
    EBulletinType type{};
};

}
