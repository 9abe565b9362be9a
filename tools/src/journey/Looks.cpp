#include "tools/src/journey/Looks.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/RectTransform.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/platform/Screen.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/cells/RewardPanel.h"
#include "game/ui/framework/UIManager.h"

#include <cstdio>

using namespace engine;
using namespace game;

namespace {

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

bool IsTouchable(const Object& control) {
    const auto corners = control.rect->WorldCorners();
    const Object* touched =
        CanvasInput::ObjectAt(Canvas::Main().ToScreen(Lerp(corners[0], corners[2], 0.5f)));
    while (touched && touched != &control) touched = touched->Parent();
    return touched;
}

void PullDownTo(Stage& stage, std::string_view control) {
    const Vec2 size{float(Screen::Width()), float(Screen::Height())};
    const auto isInReach = [&] {
        const Object* found = FindSeen(control);
        return found && IsTouchable(*found);
    };
    for (int pulls = 0; pulls < 3 && !isInReach(); pulls++) {
        stage.Pull(size * Vec2{0.5f, 0.6f}, size * Vec2{0.5f, 0.2f}, 0.2f);
        stage.Release();
        stage.Run(1);
    }
}

void PassRewards(Stage& stage) {
    constexpr int kMost = 60;
    const auto shown = []() -> const Object* {
        const auto* rewards = UIManager::Instance().Owner().GetInChildren<RewardPanel>(false);
        if (rewards) return &rewards->Owner();
        WindowBase* front = UIManager::Instance().Front();
        return front && front->WindowId() == EWindow::Quest ? front->Owner().FindDeep("close") : nullptr;
    };
    for (int taps = 0; shown() && taps < kMost; taps++) {
        stage.Tap(*shown());
        stage.Run(1);
    }
}

bool LookAt(Stage& stage, std::span<const Look> looks) {
    constexpr float kPatience = 15, kSettled = 1.5f, kNotice = 7;
    for (const Look& look : looks) {
        Object* control = nullptr;
        if (!stage.RunUntil([&] { return (control = FindSeen(look.control)) != nullptr; }, kPatience)) {
            stage.TakePicture("lost");
            std::fprintf(stderr, "There is no %s.\n", std::string(look.control).c_str());
            return false;
        }
        PassRewards(stage);
        // A notice may lie over it for a moment.
        stage.RunUntil([&] { return !(control = FindSeen(look.control)) || IsTouchable(*control); }, kNotice);
        if (control) stage.Tap(*control); // else it has gone with the rewards
        stage.Run(kSettled);
        if (look.picture) stage.TakePicture(look.picture);
    }
    return true;
}
