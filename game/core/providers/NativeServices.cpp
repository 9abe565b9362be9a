#include "game/core/providers/NativeServices.h"

#include "game/core/log/GameLog.h"

namespace game {

void NativeServices::Share(const std::string& title, const std::string&) {
    GameLog::LogWarning("This device can't share " + title);
}
void NativeServices::OpenStorePage() { GameLog::LogWarning("This device has no store page"); }

}
