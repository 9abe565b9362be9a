// For controls that cost something, or that can't be taken back. A tap counts if the player could see what
// the control says before the finger came down; else the control only shows that it felt the tap, and the
// next one counts as soon as anybody can react. Whoever may mean something else is asked: who taps on where
// he was tapping before or has just paid, and who meets an offer that has only just opened by itself. Where
// nothing can be asked, who taps on isn't heard for some seconds. What was seen there before, such as a price
// that the player has changed elsewhere, needs no second look.
#pragma once
#include "engine/scene/Component.h"

#include <functional>
#include <optional>
#include <string>

namespace engine {

// On a part of the interface that opens by itself, such as an offer: players need longer to notice it.
class ComesUnasked final : public Component {};

class DeliberateClick final : public Component {
public:
    std::function<void()> doubt; // in place of a click that may not be meant: it asks
    bool isNeeded = true;        // else the control only leads on now, and reacts at once
    // It undoes or confirms what taps in its place may have begun: none of those count, however many follow.
    bool waitsForPause = false;
    COMPONENT_FIELDS()

    // ---- for the touches of the interface
    static void LookAtAll(); // each frame, at what was drawn last
    // A finger comes down now. It has been tapping here since `there`, and hasn't been elsewhere or rested
    // for long since `here`.
    enum class Tap { Felt, Doubted, Meant };
    Tap Judge(double there, double here);
    void Accept(); // a tap that wasn't only felt
    bool HasHeardSince(double time) const { return isNeeded && acceptedAt >= time; }

    void OnEnable() override;
    void OnDisable() override;

private:
    static constexpr double kNever = -1e9;
    void Look();
    bool IsInReach() const;
    std::string Reading() const;

    std::string says;
    double since = kNever; // when it appeared, reacted again, or began to say what it says
    bool isKnown = false, isOffered = false;
    double changedAt = kNever, acceptedAt = kNever;
    double feltAt = kNever; // the first tap since then that was only felt
    std::optional<double> restsSince;
};

}
