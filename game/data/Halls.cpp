#include "game/data/Halls.h"

#include "common/tables/MatchTables.h"
#include "engine/base/Settings.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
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

int OwnLeague() {
    const UserInfoKeeper& player = Player();
    const GameDataHub* hub = Module<GameDataHub>::Instance();
    if (!hub) return 0;
    const auto& leagues = hub->EloDataList();
    const auto place = std::size_t(player.userEloLevel - 1);
    return player.tag == 1 && place < leagues.size() ? leagues[place].id : hub->GetEloDataId(player.eloScore);
}

void RememberHall(int scene) { engine::Settings::SetInt(Key(), scene); }

}
