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
Expectations* current = nullptr;
}

Expectations::Expectations(const std::function<void(const std::string&)>& tell) {
#define MAKE(T) all.push_back(Make##T());
    ALL_EXPECTATIONS(MAKE)
#undef MAKE
    const auto tellNew = [this, tell](const std::string& fault) {
        const auto isIn = [&](const char* words) { return fault.find(words) != fault.npos; };
        // Texts differ by player and language, and a touch may lead to what is seen at rest, too.
        static const std::regex kPassing("[0-9]+|\"[^\"]*\"(?= )|^.* leads to this: ");
        const std::string kind = std::regex_replace(fault, kPassing, "");
        if (std::ranges::none_of(kKnownFaults, isIn) && told.insert(kind).second) tell(fault);
    };
    for (auto& expectation : all) expectation->tell = tellNew;
    current = this;
    static const bool stepping = [] {
        World::AddStep(Phase::Late, "expectations", [] {
            if (!current || !GameFramework::gameStateManager()) return;
            for (auto& expectation : current->all) expectation->EachFrame();
        });
        return true;
    }();
    (void)stepping;
}

Expectations::~Expectations() { current = nullptr; }

void Expectations::Before(const Deed& deed) {
    for (auto& expectation : all) expectation->Before(deed);
}

void Expectations::After(const Deed& deed) {
    for (auto& expectation : all) expectation->After(deed);
}

void Expectations::AtRest() {
    for (auto& expectation : all) expectation->AtRest();
}
