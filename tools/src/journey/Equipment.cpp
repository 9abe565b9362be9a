#include "tools/src/journey/Equipment.h"

#include "common/tables/LevelConfig.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/play/battle/BattleWindow.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/Hands.h"

using namespace engine;
using namespace game;

namespace {

// Each row is a touch, by the control's name or =TERM of its text, and the name of the picture after it
// (Looks.h). StageServers has given the player the balls that are named.

// ---- the page of balls, from its top. Each part ends there

constexpr Looks kBalls = {
    {"panel/help", "attributes"},
    {"pageTabs"}, // beside the bubble
    {"slot/card", "line-up-menu"},
    {"menu/view", "ball"},
    {"preview", "ball-at-top-level"},
    {"preview"},
    {"levelUp", "ball-levels-up"},
    {"lock", "ball-paging"},
    {"right", "ball-paging-next"},
    {"close"},
    {"=ball_apricot", "compare"},
    {"chosen/levelUp", "compare-level-up"},
    {"close"},
    {"use", "line-up-replace"},
    {"slot/card", "line-up-replaced"},
    {"slot/card"}, // opens its menu
    {"menu/swap", "line-up-swap"},
    {"done"},
};
constexpr Looks kFusing = {
    {"slot/card"},
    {"menu/fuse", "fuse"},
    {"suggested", "fuse-suggested"},
    {"fuse", "fuse-points"},
    {"maxPreview", "fuse-top-level"},
    {"caption"}, // beside the bubble
    {"reset", "fuse-new-bonus"},
    {"levelUp", "fuse-levels-up"},
    {"close"},
};
constexpr Looks kImproving = {
    {"=ball_icefloe"},
    {"use"},
    {"slot/card"}, // where it shall lie
    {"slot/card"}, // opens its menu
    {"menu/fuse", "improve"},
    {"plus"},
    {"buy", "improve-bought"},
    {"title"}, // past what was bought
    {"fuse", "improve-points"},
    {"levelUp", "improve-better"},
    {"title"},
    {"close"},
};

// ---- the other tabs of the page

constexpr Looks kPinsPartsShards = {
    {"=equip_tab_pins", "pins"},
    {"=pin_marble", "pin-popup"},
    {"midExtend", "pin-time"},
    {"first/buy", "pin-time-bought"},
    {"close"},
    {"equip", "pins-in-use"},
    {"close"},
    {"=equip_tab_parts", "parts"},
    {"=equip_tab_shards", "shards"},
    {"=equip_make", "shards-made"},
    {"pageTabs"}, // it flies to the others
    {"pageTabs", "shards-ball-flies"},
    {"pageTabs"},
};

// ---- on a lane

constexpr Looks kOnTheLane = {{"changeEquip", "match-balls"}, {"=equip_tab_pins", "match-pins"}, {"close"}};

// Players can change their equipment in a level, too.
bool SeeEquipmentInLevel(Stage& stage) {
    UIManager::Instance().ShowWindow(EWindow::ChooseLevel);
    stage.Run(1);
    SignalMgr::Raise<EGameEvent::ChooseLevelNode>(Module<GameDataHub>::Instance()->GetLevelConfig(0));
    // The guide of the first match hides the button, and else only makers see it. A restart sets both anew.
    BattleWindow::isFirstMatch = false;
    BattleWindow::offersAllEquipment = true;
    Bowler bowler(stage);
    return LookAt(stage, {{"start"}}) && stage.RunUntil([&] { return bowler.IsAsked(); }, 20) &&
           bowler.Choose() && LookAt(stage, kOnTheLane);
}

}

bool SeeEquipment(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::Equip)) return false;
    const Object* tabs = FindSeen("pageTabs");
    if (!tabs) return Fail(stage, "The page of balls has no tabs.");
    stage.TapAndWait(ChildOf(*tabs, 0), 1);
    ScrollUpTo(stage, "slot/card"); // the page has led to a ball that is ready
    return LookAt(stage, kBalls) && LookAt(stage, kFusing) && LookAt(stage, kImproving) &&
           LookAt(stage, kPinsPartsShards) && SeeEquipmentInLevel(stage);
}
