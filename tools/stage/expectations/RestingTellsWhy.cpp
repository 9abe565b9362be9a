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
std::string NumbersAround(const Object& button, const WindowBase& window) {
    const std::size_t own = button.AllInChildren<Text>(false).size();
    const Object* part = &button;
    while (part != &window.Owner() && part->AllInChildren<Text>(false).size() == own) part = part->Parent();
    std::string numbers = TextsOf(*part);
    std::erase_if(numbers, [](char c) { return (c < '0' || c > '9') && c != '\n'; });
    return numbers;
}

// After a match its players tell each other that they wait, or leave.
bool IsToldInTalk(const Object& button) {
    const auto* window = button.GetInParents<WindowBase>();
    const auto stays = [](const UIEmojiItem* said) { return !said->IsShowing(); }; // "showing" soon passes
    return window && std::ranges::any_of(window->Owner().AllInChildren<UIEmojiItem>(false), stays);
}

// The controls of its window that cost nothing and don't lead out, those first whose names share the longest
// beginning with it.
std::vector<SeenControl> ControlsNear(const Control& control) {
    const WindowBase* window = control.Owner().GetInParents<WindowBase>();
    const std::string name = NameOf(control.Owner());
    const auto nearness = [&](const SeenControl& other) {
        return std::ranges::mismatch(other.name, name).in1 - other.name.begin();
    };
    std::vector<SeenControl> others = SeenControls();
    std::erase_if(others, [window](const SeenControl& other) {
        const bool isForSale = other.target->Owner().Get<DeliberateClick>();
        return other.window != window || isForSale || LeadsOut(*other.target);
    });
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
        if (!other.target) continue; // a touch before may have ended it
        if (touches == kMostTouches) return false;
        touches++;
        Tap(other.pixels);
        Go(0.5f);
        if (!control) return false;
        if (control->IsInteractable()) return true;
    }
    return false;
}

struct Said {
    std::string words, numbersAround;
    bool operator==(const Said&) const = default;
};

// Nothing where no reason is expected: it has no words, answers a touch, or can't be reached now.
std::optional<Said> SaidBy(const Control& control) {
    const Object& button = control.Owner();
    const auto* window = button.GetInParents<WindowBase>();
    const std::string words = TextsOf(button);
    if (words.empty() || control.onRefused || !window || !window->IsInteractable()) return {};
    if (!IsTouchable(button)) return {};
    return Said{words, NumbersAround(button, *window)};
}

class RestingTellsWhy final : public Expectation {
    void AtRest() override {
        for (Control* control : AllInInterface<Control>()) { // of one name, the last lit one counts
            const std::string name = NameOf(control->Owner());
            const std::optional<Said> said = SaidBy(*control);
            if (said && control->IsInteractable()) saidWhenLit[name] = *said;
            if (!RestsWithoutReason(*control, name) || !BeginTry(name)) continue;
            if (SupposeWhether([&] { return !IsWoken(*control); }))
                Tell("rests, and doesn't say why: ", name);
            return; // one at a time
        }
    }

    // Where something reads otherwise than when the button could be pressed, that is taken for the reason.
    bool RestsWithoutReason(const Control& control, const std::string& name) const {
        const auto lit = saidWhenLit.find(name);
        return lit != saidWhenLit.end() && !control.IsInteractable() && SaidBy(control) == lit->second &&
               !IsToldInTalk(control.Owner());
    }

    std::map<std::string, Said> saidWhenLit; // by name, of buttons that could be pressed
};

}

EXPECTATION(RestingTellsWhy)
