#include "game/data/Halls.h"

#include "engine/base/Settings.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

static std::string Key() { return PlayerMark() + "Hall"; }

int ChosenHall() {
    const int chosen = engine::Settings::GetInt(Key(), -1);
    int last = -1;
    for (const EloScene& hall : Player().eloSceneList) {
        if (!hall.isUnlock) continue;
        last = hall.id;
        if (last == chosen) break;
    }
    return last;
}

void RememberHall(int scene) { engine::Settings::SetInt(Key(), scene); }

}
