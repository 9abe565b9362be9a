#include "tests/game/match/MatchServerFrames.h"

#include "game/core/service/Module.h"
#include "game/data/keepers/EquipDataKeeper.h"

namespace game {

MatchSearchResponseData FoundOpponent() {
    const EquipDataKeeper& equipment = *Module<EquipDataKeeper>::Instance();
    MatchSearchResponseData found;
    found.uuid = "match";
    found.matchConfigId = 1;
    found.opponentInfo =
        PlayerInfo{.name = "Keiko", .userId = "other", .nationId = 110, .eloScore = 1512, .avatarId = 5};
    found.ballItem = equipment.useEquipBallList;
    found.pinItem = *equipment.currentPin();
    return found;
}

}
