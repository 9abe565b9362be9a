// For tests of the windows about balls, pins and shards.
#pragma once
#include "common/records/EquipmentRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Need.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/openings/EquipWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

class EquipmentWindowTest : public GameWindowTest {
protected:
    static constexpr int kPebble = 42, kStarling = 5; // the player has both, but only takes the Pebble along

    void OpenPage(EEquipPage page) { Open(EWindow::Equip, ShowOption::Data(EquipWindowData{page})); }
    // Of a ball, pins or shards. It shows its name right below itself.
    engine::Object& Card(std::string_view name) { return *FindText(name).Parent(); }
    bool Reacts(std::string_view button) { return Find(button).Need<engine::Button>().IsInteractable(); }
    // What a guide lights up, for the player to tap.
    engine::Object& Spotlight() { return NeedDeep(NeedChild(ui->Owner(), "guide"), "centre"); }
    // The player's, as it is now.
    static EquipItem Owned(int ball) {
        const EquipItem* item = Equipment().GetBall(ball);
        if (!item) throw engine::Fault(engine::Concat("the player has no ball ", ball));
        return *item;
    }
};

}
