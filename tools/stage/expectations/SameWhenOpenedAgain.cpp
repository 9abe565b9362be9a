// A window shows the state of things as it would if it had only just been opened, and only once.
#include "engine/canvas/Image.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"
#include "tools/stage/expectations/Lasting.h"

using namespace engine;
using namespace game;

namespace {

using Look = std::map<std::string, std::string>; // by place in the window

std::string PlaceOf(const Object& part, const Object& window) {
    std::string place;
    for (const Object* at = &part; at && at != &window; at = at->Parent())
        place = Concat('/', at->SiblingIndex(), place);
    return Concat(place, ' ', NameOf(part));
}

// The pages that are open decide what else is there.
std::string Opened(const Object& window) {
    std::string opened;
    for (const Toggle* tab : window.AllInChildren<Toggle>(false))
        if (tab->Owner().GetInParents<ToggleGroup>()) opened += tab->IsOn() ? '1' : '0';
    return opened;
}

Look Read(const Object& window) {
    Look look;
    for (const engine::Text* text : window.AllInChildren<engine::Text>(false))
        if (!text->Owner().GetInParents<ScrollView>() && text->Owner().Parent()->name != "dot")
            look[PlaceOf(text->Owner(), window)] = text->Shown();
    for (const Toggle* toggle : window.AllInChildren<Toggle>(false))
        if (!toggle->Owner().GetInParents<ToggleGroup>())
            look[PlaceOf(toggle->Owner(), window)] = toggle->IsOn() ? "on" : "off";
    return look;
}

// What runs on by itself is left out.
Look ReadStill(const Object& window) {
    constexpr float kRuns = 1.1f; // seconds: a countdown's step
    Look look = Read(window);
    Go(kRuns);
    const Look later = Read(window);
    std::erase_if(look, [&](const auto& part) {
        const auto found = later.find(part.first);
        return found == later.end() || found->second != part.second;
    });
    return look;
}

// What differs after so many seconds.
std::string WhatIsOld(WindowBase& window, float seconds) {
    constexpr int kOpenings = 5; // what they differ in is drawn anew each time
    Go(seconds);
    const Look before = ReadStill(window.Owner());
    const std::string opened = Opened(window.Owner());
    Look after;
    for (int i = 0; i < kOpenings; i++) {
        window.Show();
        const bool isThere = ComeToRest() && UIManager::Instance().Front() == &window;
        if (!isThere || Opened(window.Owner()) != opened) return "";
        const Look now = ReadStill(window.Owner());
        if (i == 0) after = now;
        std::erase_if(after, [&](const auto& part) {
            return !now.contains(part.first) || now.at(part.first) != part.second;
        });
    }
    for (const auto& [place, shown] : before)
        if (const auto found = after.find(place); found != after.end() && found->second != shown)
            return Concat(place.substr(place.find(' ') + 1), " shows ", shown, ", but when opened again ",
                          found->second);
    return "";
}

// A window that keeps what it made for the opening before has more in it each time.
std::string WhatGrows(WindowBase& window) {
    std::vector<std::size_t> parts;
    for (int i = 0; i < 4; i++) {
        window.Show();
        if (!ComeToRest() || UIManager::Instance().Front() != &window) return "";
        parts.push_back(window.Owner().AllInChildren<RectTransform>(true).size());
    }
    const bool grows = parts[1] < parts[2] && parts[2] < parts[3];
    return grows ? Concat(NameOf(window.Owner()), " has more parts each time it is opened") : "";
}

class SameWhenOpenedAgain final : public Expectation {
    void Before(const Deed&) override {
        beforeDeed = Lasting();
        WindowBase* front = UIManager::Instance().Front();
        if (!front || front->WindowId() == EWindow::MainPage) return; // which is never closed
        Touched& window = touched[front->WindowId()];
        window.window = *front;
        window.deeds++;
    }
    void EachFrame() override {
        std::erase_if(touched,
                      [](auto& each) { return !each.second.window || !each.second.window->IsActive(); });
    }
    // What lasts may have changed since it was open the last time, or by a deed. What was only chosen or
    // written there needn't be there again.
    void AtRest() override {
        constexpr float kShown = 6, kAsked = 65; // seconds: what others do is asked for each minute
        if (RegularBowlingScene::Instance()) return;
        const UIManager& ui = UIManager::Instance();
        WindowBase* window = ui.Front();
        if (!window || ui.InFront() > EFront::Popup || Windows::KindOf(window->WindowId()).sample) return;
        const auto here = touched.find(window->WindowId());
        const int deeds = here == touched.end() ? 0 : here->second.deeds;
        const std::string now = Lasting(), before = std::exchange(known[window->WindowId()], now);
        std::string told;
        if (before.empty()) {
            told = Suppose([&] { return WhatGrows(*window); }).value_or("");
            if (!told.empty()) Tell(told);
        }
        if (before.empty() || before == now || deeds > 1 || (deeds == 1 && beforeDeed == now)) return;
        for (float seconds : {kShown, kAsked}) {
            told = Suppose([&] { return WhatIsOld(*window, seconds); }).value_or("");
            if (told.empty()) return;
        }
        Tell(told);
    }

    struct Touched {
        Handle<WindowBase> window;
        int deeds = 0; // since it was opened
    };
    std::map<EWindow, Touched> touched;
    std::map<EWindow, std::string> known; // what lasted then
    std::string beforeDeed;               // the last one
};

}

EXPECTATION(SameWhenOpenedAgain)
