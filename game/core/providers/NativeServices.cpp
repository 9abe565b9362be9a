#include "game/core/providers/NativeServices.h"

#include "game/core/log/GameLog.h"

namespace game {

bool NativeServices::OpenStorePage() {
    GameLog::LogWarning("This device has no store page");
    return false;
}

}
