// For controls that cost something, or that can't be taken back. A double click doesn't press them twice: for
// half a second after a click, nothing can be pressed in the same place, even if something else is there by
// then. Nor does a finger that goes on tapping where something else was a moment ago, or one that meets what
// has only just come.
#pragma once
#include "engine/base/Clock.h"
#include "engine/scene/Component.h"

namespace engine {

class DeliberateClick final : public Component {
public:
    // What appears now does so by itself.
    static void Surprise() { surprisedAt = Clock::RealTime(); }

    void OnEnable() override { since = Clock::RealTime(); }
    bool HasJustCome() const {
        constexpr double kSeen = 0.7, kNoticed = 1.8, kAtOnce = 0.3; // seconds
        const bool isUnasked = since >= surprisedAt && since < surprisedAt + kAtOnce;
        return Clock::RealTime() - since < (isUnasked ? kNoticed : kSeen);
    }

    // In place of the click of a finger. Whoever sets it clicks the control if the answer is yes.
    std::function<void()> question;

private:
    static inline double surprisedAt = -1e9;
    double since = 0;
};

}
