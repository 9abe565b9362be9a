#include "game/data/Halls.h"

#include "common/tables/MatchTables.h"
#include "engine/base/Settings.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

static std::string ChosenHallKey() { return PlayerMark() + "Hall"; }

int ChosenHall() {
    const int chosen = engine::Settings::GetInt(ChosenHallKey(), -1);
    int lastOpen = -1;
    for (const EloScene& hall : Player().eloSceneList) {
        if (!hall.isUnlock) continue;
        if (hall.id == chosen) return chosen;
        lastOpen = hall.id;
    }
    return lastOpen;
}

void RememberHall(int scene) { engine::Settings::SetInt(ChosenHallKey(), scene); }

int OwnLeague() {
    const UserInfoKeeper& player = Player();
    const GameDataHub* hub = Module<GameDataHub>::Instance();
    if (!hub) return 0;
    const auto& leagues = hub->EloDataList();
    const auto place = std::size_t(player.userEloLevel - 1); // level 1 is the lowest league
    const bool hasLeague = player.IsInLeague() && place < leagues.size();
    return hasLeague ? leagues[place].id : hub->GetEloDataId(player.eloScore);
}

}
