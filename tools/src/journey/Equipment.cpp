#include "tools/src/journey/Equipment.h"

#include "engine/canvas/Text.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/play/battle/BattleWindow.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/stage/Bowler.h"

#include <cstdio>

using namespace engine;
using namespace game;

namespace {

// A touch, and how the picture after it is called.
struct Look {
    std::string_view control; // by its path, or by its text: "=done"
    const char* picture = nullptr;
};

constexpr Look kBalls[] = {
    {"help", "attributes"},
    {"pageTabs"}, // beside the bubble
    {"slot/card", "line-up-menu"},
    {"menu/view", "ball"},
    {"preview", "ball-at-top-level"},
    {"levelUp", "ball-levels-up"},
    {"lock", "ball-paging"},
    {"right", "ball-paging-next"},
    {"close"},
    {"=ball_apricot", "compare"},
    {"chosen/levelUp", "compare-level-up"},
    {"close"},
    {"use", "line-up-replace"},
    {"slot/card", "line-up-replaced"},
    {"slot/card"},
    {"menu/swap", "line-up-swap"},
    {"done"},
};
constexpr Look kFusing[] = {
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
constexpr Look kImproving[] = {
    {"=ball_icefloe"},
    {"use"},
    {"slot/card"},
    {"slot/card"},
    {"menu/fuse", "improve"},
    {"plus"},
    {"buy", "improve-bought"},
    {"title"}, // past what was bought
    {"fuse", "improve-points"},
    {"levelUp", "improve-better"},
    {"title"},
    {"close"},
};
constexpr Look kOthers[] = {
    {"=equip_tab_pins", "pins"},       {"=pin_marble", "pin-popup"},
    {"midExtend", "pin-time"},         {"first/buy", "pin-time-bought"},
    {"close", "pin-time-question"},    {"close"},
    {"equip", "pins-in-use"},          {"close"},
    {"=equip_tab_parts", "parts"},     {"=equip_tab_shards", "shards"},
    {"=equip_make", "shards-made"},    {"pageTabs"}, // it flies to the others
    {"pageTabs", "shards-ball-flies"}, {"pageTabs"},
};
constexpr Look kLevel[] = {{"start"}};
constexpr Look kOnTheLane[] = {{"changeEquip", "match-balls"}, {"=equip_tab_pins", "match-pins"}, {"close"}};

Object* FindText(Object& under, std::string_view words) {
    for (Text* text : under.AllInChildren<Text>())
        if (text->Owner().IsActive() && text->Shown() == words) return &text->Owner();
    return nullptr;
}

// "menu/view": what is called view, somewhere below a menu.
Object* FindPath(Object& under, std::string_view path) {
    const std::string_view name = path.substr(0, path.find('/'));
    for (auto& child : under.Children()) {
        if (!child->IsActive()) continue;
        if (child->name == name) {
            if (name == path) return child.get();
            if (Object* found = FindPath(*child, path.substr(name.size() + 1))) return found;
        }
        if (Object* found = FindPath(*child, path)) return found;
    }
    return nullptr;
}

// In the window in front, or in a bubble above it.
Object* FindSeen(std::string_view control) {
    const auto find = [&](Object& under) {
        return control.starts_with('=') ? FindText(under, LocalizeKey::Get(std::string(control.substr(1))))
                                        : FindPath(under, control);
    };
    WindowBase* front = UIManager::Instance().Front();
    Object* found = front && front->IsInteractable() ? find(front->Owner()) : nullptr;
    return found ? found : find(UIManager::Instance().Owner());
}

bool LookAt(Stage& stage, std::span<const Look> looks) {
    constexpr float kPatience = 15, kSettled = 1.5f;
    for (const Look& look : looks) {
        Object* control = nullptr;
        if (!stage.RunUntil([&] { return (control = FindSeen(look.control)) != nullptr; }, kPatience)) {
            stage.TakePicture("lost");
            std::fprintf(stderr, "There is no %s.\n", std::string(look.control).c_str());
            return false;
        }
        stage.Tap(*control);
        stage.Run(kSettled);
        if (look.picture) stage.TakePicture(look.picture);
    }
    return true;
}

}

bool SeeEquipment(Stage& stage) {
    const Object* tabs = FindSeen("tabs");
    if (!tabs) return false;
    stage.Tap(*tabs->Children()[std::size_t(ELobbyPage::Equip)]);
    stage.Run(1);
    if (const Object* pages = FindSeen("pageTabs")) stage.Tap(*pages->Children()[0]);
    stage.Run(1);
    if (!LookAt(stage, kBalls) || !LookAt(stage, kFusing) || !LookAt(stage, kImproving) ||
        !LookAt(stage, kOthers))
        return false;
    UIManager::Instance().ShowWindow(EWindow::ChooseLevel);
    stage.Run(1);
    SignalMgr::Raise<EGameEvent::ChooseLevelNode>(Module<GameDataHub>::Instance()->GetLevelConfig(0));
    BattleWindow::isFirstMatch = false; // that was the day before
    BattleWindow::offersAllEquipment = true;
    Bowler bowler(stage);
    return LookAt(stage, kLevel) && stage.RunUntil([&] { return bowler.IsAsked(); }, 20) && bowler.Choose() &&
           LookAt(stage, kOnTheLane);
}
