// A button that rests says until when, or what is lacking, or a number beside it does, or it does when it is
// touched; unless it waits for a choice beside it.
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Text.h"
#include "game/play/battle/UIEmojiItem.h"
#include "game/ui/framework/WindowBase.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

#include <set>

using namespace engine;
using namespace game;

namespace {

std::string TextsOf(const Object& object) {
    std::string texts;
    for (const Text* text : object.AllInChildren<Text>(false)) texts += text->Shown() + '\n';
    return texts;
}
// Of the least part of its window that says more than the button does.
std::string NumbersAround(const Object& button) {
    const std::size_t own = button.AllInChildren<Text>(false).size();
    const Object* part = &button;
    while (!part->Get<WindowBase>() && part->AllInChildren<Text>(false).size() == own) part = part->Parent();
    std::string numbers = TextsOf(*part);
    std::erase_if(numbers, [](char c) { return (c < '0' || c > '9') && c != '\n'; });
    return numbers;
}

// Nothing lies over it, and its window takes touches.
bool IsSeen(const Control& control) {
    const auto corners = control.Owner().rect->WorldCorners();
    const Object* seen = CanvasInput::ObjectAt(Canvas::Main().ToScreen(Lerp(corners[0], corners[2], 0.5f)));
    while (seen && seen != &control.Owner()) seen = seen->Parent();
    const auto* window = control.Owner().GetInParents<WindowBase>();
    return seen && window && window->IsInteractable();
}

// After a match its players tell each other that they wait, or leave.
bool IsToldInTalk(const Object& button) {
    const auto* window = button.GetInParents<WindowBase>();
    const auto stays = [](const UIEmojiItem* said) { return !said->IsShowing(); };
    return window && std::ranges::any_of(window->Owner().AllInChildren<UIEmojiItem>(false), stays);
}

// It rests for a moment only, or until something else in its window is chosen.
bool IsWoken(const Handle<Control>& control) {
    constexpr int kMost = 12;    // touches
    constexpr float kMoment = 8; // seconds
    Go(kMoment);
    if (!control || control->IsInteractable()) return true;
    const WindowBase* window = control->Owner().GetInParents<WindowBase>();
    const std::string name = NameOf(control->Owner());
    const auto nearness = [&](const SeenControl& other) {
        return std::ranges::mismatch(other.name, name).in1 - other.name.begin();
    };
    std::vector<SeenControl> others = SeenControls();
    std::ranges::stable_sort(others, std::greater(), nearness);
    int touches = 0;
    for (const SeenControl& other : others) {
        const auto* button = dynamic_cast<const Button*>(other.target.Get());
        const bool leadsOut = button && (button->sound == "close" || button->sound == "back");
        if (other.window != window || !other.target || leadsOut ||
            other.target->Owner().Get<DeliberateClick>())
            continue;
        if (++touches > kMost || !control) return false;
        Tap(other.pixels);
        Go(0.5f);
        if (control && control->IsInteractable()) return true;
    }
    return false;
}

class RestingTellsWhy final : public Expectation {
    void AtRest() override {
        for (const Canvas* canvas : Canvas::All())
            for (Control* control : canvas->Owner().AllInChildren<Control>(false)) {
                const Object& button = control->Owner();
                const std::string words = TextsOf(button), name = NameOf(button);
                if (words.empty() || control->onRefused || !IsSeen(*control)) continue;
                const std::string around = NumbersAround(button);
                if (control->IsInteractable()) {
                    lit[name] = {words, around};
                    continue;
                }
                const auto before = lit.find(name);
                const bool isTold =
                    before == lit.end() || before->second != std::pair(words, around) || IsToldInTalk(button);
                if (isTold || !tried.insert(name).second) continue;
                const auto woken =
                    Suppose([&] { return IsWoken(*control) ? "woken" : "rests"; }).value_or("");
                if (woken == "rests") Tell("rests, and doesn't say why: ", name);
                return; // one at a time
            }
    }

    std::map<std::string, std::pair<std::string, std::string>> lit; // what they said, and the numbers around
    std::set<std::string> tried;
};

}

EXPECTATION(RestingTellsWhy)
