// A window that stays open shows nothing old, and nothing twice. So it is opened again, and compared.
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

struct Place {
    std::string way;  // from the window, as numbers, which no two share
    std::string name; // for a fault
    auto operator<=>(const Place&) const = default;
};
using Look = std::map<Place, std::string>; // what each text and switch shows

Place PlaceOf(const Object& part, const Object& window) {
    Place place{.name = NameOf(part)};
    for (const Object* at = &part; at && at != &window; at = at->Parent())
        place.way = Concat('/', at->SiblingIndex(), place.way);
    return place;
}

// Which of its tabs are chosen, as "0100". That decides what else is there.
std::string ChosenTabs(const Object& window) {
    std::string opened;
    for (const Toggle* tab : window.AllInChildren<Toggle>(false))
        if (tab->Owner().GetInParents<ToggleGroup>()) opened += tab->IsOn() ? '1' : '0';
    return opened;
}

// Without lists, which may be sorted anew, and red dots, which may go once the player has looked.
Look ReadWindow(const Object& window) {
    Look look;
    for (const engine::Text* text : window.AllInChildren<engine::Text>(false))
        if (!text->Owner().GetInParents<ScrollView>() && text->Owner().Parent()->name != "dot")
            look[PlaceOf(text->Owner(), window)] = text->Shown();
    for (const Toggle* toggle : window.AllInChildren<Toggle>(false))
        if (!toggle->Owner().GetInParents<ToggleGroup>())
            look[PlaceOf(toggle->Owner(), window)] = toggle->IsOn() ? "on" : "off";
    return look;
}

void KeepWhatIsSame(Look& look, const Look& other) {
    std::erase_if(look, [&](const auto& part) {
        const auto found = other.find(part.first);
        return found == other.end() || found->second != part.second;
    });
}

// Without what runs on by itself.
Look ReadStill(const Object& window) {
    constexpr float kRuns = 1.1f; // seconds: a countdown's step
    Look look = ReadWindow(window);
    Go(kRuns);
    KeepWhatIsSame(look, ReadWindow(window));
    return look;
}

// False when something else has come in front.
bool OpenAgain(WindowBase& window) {
    window.Show();
    return ComeToRest() && UIManager::Instance().Front() == &window;
}

// What the window shows after so many seconds, but no longer when it is opened again; or empty.
std::string WhatIsOld(WindowBase& window, float seconds) {
    constexpr int kOpenings = 5; // some things are drawn at random each time, and so differ between these
    Go(seconds);
    const Look before = ReadStill(window.Owner());
    const std::string tabs = ChosenTabs(window.Owner());
    const auto openAgain = [&] { return OpenAgain(window) && ChosenTabs(window.Owner()) == tabs; };
    if (!openAgain()) return "";
    Look after = ReadStill(window.Owner());
    for (int i = 1; i < kOpenings; i++) {
        if (!openAgain()) return "";
        KeepWhatIsSame(after, ReadStill(window.Owner()));
    }
    for (const auto& [place, shown] : before)
        if (const auto found = after.find(place); found != after.end() && found->second != shown)
            return Concat(place.name, " shows ", shown, ", but when opened again ", found->second);
    return "";
}

// A window that keeps what it made for the opening before has more in it each time. Empty if it doesn't.
std::string WhatGrows(WindowBase& window) {
    std::vector<std::size_t> parts; // after each opening
    for (int i = 0; i < 4; i++) {
        if (!OpenAgain(window)) return "";
        parts.push_back(window.Owner().AllInChildren<RectTransform>(true).size());
    }
    const bool grows = parts[1] < parts[2] && parts[2] < parts[3];
    return grows ? Concat(NameOf(window.Owner()), " has more parts each time it is opened") : "";
}

// Each window is tried when it is first seen, and then whenever something that lasts has changed.
class SameWhenOpenedAgain final : public Expectation {
    struct Visit {
        Handle<WindowBase> window;
        int deeds = 0; // of the player, since the window was opened
    };
    std::map<EWindow, Visit> visits;                 // to windows that are open
    std::map<EWindow, std::string> lastingWhenTried; // by window, as it was the last time (see Lasting)
    std::string lastingBeforeDeed;                   // the last one

    void Before(const Deed&) override {
        lastingBeforeDeed = Lasting();
        WindowBase* front = UIManager::Instance().Front();
        if (!front || front->WindowId() == EWindow::MainPage) return; // which is never closed
        Visit& visit = visits[front->WindowId()];
        visit.window = *front;
        visit.deeds++;
    }

    void EachFrame() override {
        std::erase_if(visits, [](const auto& each) {
            const Handle<WindowBase>& window = each.second.window;
            return !window || !window->IsActive();
        });
    }

    void AtRest() override {
        const UIManager& ui = UIManager::Instance();
        WindowBase* window = ui.Front();
        const bool isInFront = ui.InFront() == EFront::Page || ui.InFront() == EFront::Popup;
        if (RegularBowlingScene::Instance() || !window || !isInFront) return;
        const bool isOpenedWithData = Windows::KindOf(window->WindowId()).sample != nullptr;
        if (isOpenedWithData) return; // which isn't here to open it again
        const std::string now = Lasting();
        const auto [tried, isFirstTime] = lastingWhenTried.emplace(window->WindowId(), now);
        if (isFirstTime) return TellWhatGrows(*window);
        const bool hasChanged = tried->second != now;
        tried->second = now;
        if (hasChanged && MustBeSame(*window, now)) TellWhatIsOld(*window);
    }

    // What the player has only chosen or written in the window needn't be there again. So it must be the
    // same before the first deed there, or after one that has changed something for good.
    bool MustBeSame(const WindowBase& window, const std::string& lasting) const {
        const auto visit = visits.find(window.WindowId());
        const int deeds = visit == visits.end() ? 0 : visit->second.deeds;
        return deeds == 0 || (deeds == 1 && lastingBeforeDeed != lasting);
    }

    void TellWhatGrows(WindowBase& window) const {
        const std::string fault = Suppose([&] { return WhatGrows(window); });
        if (!fault.empty()) Tell(fault);
    }

    // It may take a while until the window learns of something: what others do is asked for each minute.
    void TellWhatIsOld(WindowBase& window) const {
        constexpr float kSoon = 6, kAfterAsking = 65; // seconds
        std::string fault;
        for (float seconds : {kSoon, kAfterAsking}) {
            fault = Suppose([&] { return WhatIsOld(window, seconds); });
            if (fault.empty()) return;
        }
        Tell(fault);
    }
};

}

EXPECTATION(SameWhenOpenedAgain)
