#include "tools/stage/expectations/Expectations.h"

#include "engine/scene/World.h"
#include "game/core/state/GameFramework.h"
#include "tools/stage/expectations/Known.h"

#include <regex>

using namespace engine;
using namespace game;

// One line for each.
#define ALL_EXPECTATIONS(EXPECT)                                                                             \
    EXPECT(AsksOnce)                                                                                         \
    EXPECT(BackKey)                                                                                          \
    EXPECT(Balances)                                                                                         \
    EXPECT(ClearLane)                                                                                        \
    EXPECT(Countdowns)                                                                                       \
    EXPECT(FreeIsFree)                                                                                       \
    EXPECT(GainsAreSeen)                                                                                     \
    EXPECT(LaneShadows)                                                                                      \
    EXPECT(LitButtonsAnswer)                                                                                 \
    EXPECT(NoRealMoney)                                                                                      \
    EXPECT(NothingBoughtUnasked)                                                                             \
    EXPECT(NothingMisplaced)                                                                                 \
    EXPECT(PricesAndPrizes)                                                                                  \
    EXPECT(RedDots)                                                                                          \
    EXPECT(RestingTellsWhy)                                                                                  \
    EXPECT(RollingBalls)                                                                                     \
    EXPECT(SameAfterRestart)                                                                                 \
    EXPECT(SameWhenOpenedAgain)                                                                              \
    EXPECT(ScoresAddUp)                                                                                      \
    EXPECT(SecondTaps)                                                                                       \
    EXPECT(SoundsEnd)                                                                                        \
    EXPECT(SoundsRingOut)                                                                                    \
    EXPECT(ThrowSounds)                                                                                      \
    EXPECT(ToldRefusals)                                                                                     \
    EXPECT(TrueReasons)                                                                                      \
    EXPECT(WaysOut)

#define DECLARE(T) std::unique_ptr<Expectation> Make##T();
ALL_EXPECTATIONS(DECLARE)
#undef DECLARE

namespace {
Expectations* current = nullptr; // there is only one at a time
}

Expectations::Expectations(const std::function<void(const std::string&)>& tell) : tell(tell) {
#define MAKE(T) all.push_back(Make##T());
    ALL_EXPECTATIONS(MAKE)
#undef MAKE
    for (auto& expectation : all) expectation->tell = [this](const std::string& fault) { TellIfNew(fault); };
    current = this;
    LetThemWatchFrames();
}

Expectations::~Expectations() { current = nullptr; }

void Expectations::TellIfNew(const std::string& fault) {
    const auto isIn = [&](const char* words) { return fault.find(words) != fault.npos; };
    if (std::ranges::any_of(kKnownFaults, isIn)) return;
    // What doesn't make it another fault: numbers, texts, and the touch that has led there.
    static const std::regex kPassing("[0-9]+|\"[^\"]*\"(?= )|^.* leads to this: ");
    const std::string kind = std::regex_replace(fault, kPassing, "");
    const bool isNew = told.insert(kind).second;
    if (isNew) tell(fault);
}

// A step of the world can't be taken back. So it is added once, and asks whoever is there.
void Expectations::LetThemWatchFrames() {
    static bool isAdded = false;
    if (isAdded) return;
    isAdded = true;
    World::AddStep(Phase::Late, "expectations", [] {
        if (!current || !GameFramework::gameStateManager()) return;
        for (auto& expectation : current->all) expectation->EachFrame();
    });
}

void Expectations::Before(const Deed& deed) {
    for (auto& expectation : all) expectation->Before(deed);
}

void Expectations::After(const Deed& deed) {
    for (auto& expectation : all) expectation->After(deed);
}

void Expectations::AtRest() {
    for (auto& expectation : all) expectation->AtRest();
}
