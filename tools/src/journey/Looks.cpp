#include "tools/src/journey/Looks.h"

#include "engine/base/Concat.h"
#include "engine/canvas/Text.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/cells/RewardPanel.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "tools/stage/Hands.h"

#include <cstdio>

using namespace engine;
using namespace game;

namespace {

Object* FindText(Object& under, std::string_view words) {
    for (Text* text : under.AllInChildren<Text>())
        if (text->Owner().IsActive() && text->Shown() == words) return &text->Owner();
    return nullptr;
}

// Each name of the path lies somewhere below the one before. Of several menus, not all have a view.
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

// A touch on it closes what lies in front of the game; null when nothing does.
const Object* FindWayPastRewards() {
    const auto* rewards = UIManager::Instance().Owner().GetInChildren<RewardPanel>(false);
    if (rewards) return &rewards->Owner();
    const WindowBase* front = UIManager::Instance().Front();
    return front && front->WindowId() == EWindow::Quest ? front->Owner().FindDeep("close") : nullptr;
}

}

bool Fail(Stage& stage, const std::string& what) {
    stage.TakePicture("lost");
    std::fprintf(stderr, "%s\n", what.c_str());
    return false;
}

Object* FindSeen(std::string_view control) {
    const auto find = [&](Object& under) {
        return control.starts_with('=') ? FindText(under, LocalizeKey::Get(std::string(control.substr(1))))
                                        : FindPath(under, control);
    };
    WindowBase* front = UIManager::Instance().Front();
    Object* found = front && front->IsInteractable() ? find(front->Owner()) : nullptr;
    return found ? found : find(UIManager::Instance().Owner());
}

void ScrollUpTo(Stage& stage, std::string_view control) {
    constexpr int kMostPulls = 3;
    const Vec2 size = ScreenSize();
    const auto isInReach = [&] {
        const Object* found = FindSeen(control);
        return found && IsTouchable(*found);
    };
    for (int pulls = 0; pulls < kMostPulls && !isInReach(); pulls++) {
        stage.Pull(size * Vec2{0.5f, 0.6f}, size * Vec2{0.5f, 0.2f}, 0.2f);
        stage.Release();
        stage.Run(1);
    }
}

void PassRewards(Stage& stage) {
    constexpr int kMostTaps = 60;
    for (int taps = 0; taps < kMostTaps; taps++) {
        const Object* way = FindWayPastRewards();
        if (!way) return;
        stage.TapAndWait(*way, 1);
    }
}

bool LookAt(Stage& stage, Looks looks) {
    constexpr float kPatience = 15, kSettled = 1.5f, kLongestNotice = 7; // seconds
    for (const Look& look : looks) {
        if (!stage.RunUntil([&] { return FindSeen(look.control); }, kPatience))
            return Fail(stage, Concat("There is no ", look.control, "."));
        PassRewards(stage);
        // A notice may lie over the control for a moment, or it has gone with the rewards and needs no touch.
        const auto isFreeOrGone = [&] {
            const Object* control = FindSeen(look.control);
            return !control || IsTouchable(*control);
        };
        stage.RunUntil(isFreeOrGone, kLongestNotice);
        if (const Object* control = FindSeen(look.control)) stage.Tap(*control);
        stage.Run(kSettled);
        if (look.picture) stage.TakePicture(look.picture);
    }
    return true;
}

const Object* TouchTabOf(Stage& stage, ELobbyPage page) {
    const Object* tabs = FindSeen("tabs");
    if (tabs)
        stage.Tap(ChildOf(*tabs, int(page)));
    else
        Fail(stage, "The lobby wasn't reached.");
    return tabs;
}

bool GoTo(Stage& stage, ELobbyPage page) {
    const Object* tabs = TouchTabOf(stage, page); // they stay until the game restarts
    if (!tabs) return false;
    stage.Run(1);
    if (tabs->Need<TabBar>().Current() == int(page)) return true;
    return Fail(stage, Concat(NameOf(kLobbyTabs[std::size_t(page)].home), " can't be touched."));
}
