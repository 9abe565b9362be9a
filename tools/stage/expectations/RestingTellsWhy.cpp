// Where a button rests, which is there but can't be pressed now, something says why: itself, a number beside
// it such as a countdown, or a message when it is touched. Only one that waits for a choice needs no reason.
#include "engine/canvas/Control.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Text.h"
#include "game/play/battle/UIEmojiItem.h"
#include "game/ui/framework/WindowBase.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

std::string TextsOf(const Object& object) {
    std::string texts;
    for (const Text* text : object.AllInChildren<Text>(false)) texts += text->Shown() + '\n';
    return texts;
}

// The numbers in the smallest part of the button's window that says more than the button does.
std::string NumbersAround(const Object& button) {
    const std::size_t own = button.AllInChildren<Text>(false).size();
    const Object* part = &button;
    while (!part->Get<WindowBase>() && part->AllInChildren<Text>(false).size() == own) part = part->Parent();
    std::string numbers = TextsOf(*part);
    std::erase_if(numbers, [](char c) { return (c < '0' || c > '9') && c != '\n'; });
    return numbers;
}

// After a match its players tell each other that they wait, or leave.
bool IsToldInTalk(const Object& button) {
    const auto* window = button.GetInParents<WindowBase>();
    const auto stays = [](const UIEmojiItem* said) { return !said->IsShowing(); };
    return window && std::ranges::any_of(window->Owner().AllInChildren<UIEmojiItem>(false), stays);
}

// All controls of its window, those first whose names share the longest beginning with it.
std::vector<SeenControl> ControlsNear(const Control& control) {
    const WindowBase* window = control.Owner().GetInParents<WindowBase>();
    const std::string name = NameOf(control.Owner());
    const auto nearness = [&](const SeenControl& other) {
        return std::ranges::mismatch(other.name, name).in1 - other.name.begin();
    };
    std::vector<SeenControl> others = SeenControls();
    std::erase_if(others, [window](const SeenControl& other) { return other.window != window; });
    std::ranges::stable_sort(others, std::greater(), nearness);
    return others;
}

// Whether it only rests for some seconds, or until something else in its window is chosen.
bool IsWoken(const Handle<Control>& control) {
    constexpr int kMostTouches = 12;
    constexpr float kMoment = 8; // seconds
    Go(kMoment);
    if (!control || control->IsInteractable()) return true;
    int touches = 0;
    for (const SeenControl& other : ControlsNear(*control)) {
        if (!other.target) continue; // one before it may have ended it
        const bool isForSale = other.target->Owner().Get<DeliberateClick>();
        if (isForSale || LeadsOut(*other.target)) continue;
        if (touches == kMostTouches || !control) return false;
        touches++;
        Tap(other.pixels);
        Go(0.5f);
        if (control && control->IsInteractable()) return true;
    }
    return false;
}

class RestingTellsWhy final : public Expectation {
    void AtRest() override {
        for (Control* control : AllInInterface<Control>()) {
            const std::string name = NameOf(control->Owner());
            if (!RestsWithoutReason(*control, name) || !BeginTry(name)) continue;
            if (Suppose([&] { return IsWoken(*control) ? "" : "rests"; }) == "rests")
                Tell("rests, and doesn't say why: ", name);
            return; // one at a time
        }
    }

    // Where something reads otherwise than when the button could be pressed, that is taken for the reason.
    bool RestsWithoutReason(const Control& control, const std::string& name) {
        const Object& button = control.Owner();
        const std::string words = TextsOf(button);
        const auto* window = button.GetInParents<WindowBase>();
        if (words.empty() || control.onRefused || !window || !window->IsInteractable()) return false;
        if (!IsTouchable(button)) return false;
        const Said said{words, NumbersAround(button)};
        if (control.IsInteractable()) {
            saidWhenLit[name] = said;
            return false;
        }
        const auto lit = saidWhenLit.find(name);
        return lit != saidWhenLit.end() && lit->second == said && !IsToldInTalk(button);
    }

    struct Said {
        std::string words, numbersAround;
        bool operator==(const Said&) const = default;
    };
    std::map<std::string, Said> saidWhenLit; // by name, of buttons that could be pressed
};

}

EXPECTATION(RestingTellsWhy)
