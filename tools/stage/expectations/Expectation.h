// What a player takes for granted, whatever has been done before. Each expectation is a class in a file of
// its own here, with its name in the list below; tools/monkey and tools/journey ask all of them.
//
//     class OneMaskAtMost final : public Expectation {
//         void AtRest() override {
//             if (CountMasks() > 1) Tell("two masks darken the screen");
//         }
//     };
//     EXPECTATION(OneMaskAtMost)
//
// Hands.h tells what can be touched. Suppose.h lets a check try things that then haven't happened.
#pragma once
#include "engine/base/Log.h"
#include "engine/canvas/TouchTarget.h"

#include <functional>
#include <memory>
#include <set>

// What the player does.
struct Deed {
    enum class Kind { Touch, Back, Throw, Other };
    Kind kind = Kind::Other;
    std::string name;                                // as a fault tells it: "touch MailWindow /sheet/close"
    engine::Handle<engine::TouchTarget> target = {}; // of a touch
    engine::Vec2 pixels = {};                        // where it is
};

class Expectation {
public:
    virtual ~Expectation() = default;

    // An expectation overrides those in which it can see what it is about.
    virtual void Before(const Deed&) {} // the screen is as the player sees it, and perhaps still moving
    virtual void After(const Deed&) {}  // a frame later
    virtual void EachFrame() {}         // once the interface is there; for what is seen for a moment only
    // Now and then, when nothing moves and no answer is awaited. The last deed may lie a while back.
    virtual void AtRest() {}

    std::function<void(const std::string&)> tell; // set by Expectations before any of the above is called

protected:
    // A fault. Name the window and what is wrong in it; numbers don't make it another one.
    template <class... Words> void Tell(const Words&... words) const { tell(engine::Concat(words...)); }
    // For events, which may come within a step of the game: who hears of a fault lets time pass.
    template <class... T> void TellInNextFrame(const T&... words) {
        late.push_back(engine::Concat(words...));
    }
    void TellWhatWaits() { // first in EachFrame
        for (const std::string& fault : std::exchange(late, {})) tell(fault);
    }
    // Notes that this is tried. False if it was before: once is enough.
    bool BeginTry(const std::string& what) { return tried.insert(what).second; }

private:
    std::set<std::string> tried;
    std::vector<std::string> late; // faults
};

#define ALL_EXPECTATIONS(E)                                                                                  \
    E(AsksOnce), E(BackKey), E(Balances), E(ClearLane), E(Countdowns), E(FreeIsFree), E(GainsAreSeen),       \
        E(LaneShadows), E(LitButtonsAnswer), E(NoRealMoney), E(NothingBoughtUnasked), E(NothingMisplaced),   \
        E(PricesAndPrizes), E(RedDots), E(RestingTellsWhy), E(RollingBalls), E(SameAfterRestart),            \
        E(SameWhenOpenedAgain), E(ScoresAddUp), E(SecondTaps), E(SoundsEnd), E(SoundsRingOut),               \
        E(ThrowSounds), E(ToldRefusals), E(TrueReasons), E(WaysOut)
#define NAME(T) T
enum class ListedExpectation { ALL_EXPECTATIONS(NAME) };
#undef NAME

// Defines MakeT, which Expectations calls. It only compiles for names in the list.
#define EXPECTATION(T)                                                                                       \
    std::unique_ptr<Expectation> Make##T() { return std::make_unique<T>(); }                                 \
    static_assert(int(ListedExpectation::T) >= 0);
