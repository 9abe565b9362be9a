// When a countdown ends, something changes there: it doesn't stand at 0 for good.
#include "engine/base/Clock.h"
#include "engine/canvas/Text.h"
#include "engine/scene/World.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

// With its window, but without the numbers of unnamed parts, which differ by row.
std::string NameOf(const CountdownLabel& label) {
    std::string path;
    const Object* part = &label.Owner();
    for (; part && !part->Get<WindowBase>(); part = part->Parent()) path = Concat('/', part->name, path);
    return Concat(part ? part->Get<WindowBase>()->Type().name : "", ' ', path);
}

// The player looks away until its end, and back. Whether it still shows 0 some seconds later.
bool StandsStill(const Handle<CountdownLabel>& label) {
    constexpr float kPatience = 5; // seconds
    World::Pause(true);
    Clock::Advance(float(label->Left()));
    World::Pause(false);
    Go(kPatience);
    ComeToRest();
    return label && label->IsActive() && label->Left() <= 0 &&
           label->Owner().Need<Text>().Shown().find(FormatCountdown(label->format, 0)) != std::string::npos;
}

class Countdowns final : public Expectation {
    void AtRest() override {
        for (CountdownLabel* label : UIManager::Instance().Owner().AllInChildren<CountdownLabel>(false)) {
            if (label->Left() <= 0 || !BeginTry(NameOf(*label))) continue;
            if (SupposeWhether([&] { return StandsStill(*label); }))
                Tell("a countdown has ended and stands still: ", NameOf(*label));
            return; // one at a time
        }
    }
};

}

EXPECTATION(Countdowns)
