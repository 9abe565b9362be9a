// For controls that cost something, or that can't be taken back: a tap only counts there if the player could
// see what the control says before the finger came down. This watches since when it says so; Taps.cpp has the
// rules.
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
    bool ignoresFetching = true; // a touch that fetches the window from behind others does only that
    // It undoes or confirms what taps in its place may have begun: none of those count, however many follow.
    bool waitsForPause = false;
    COMPONENT_FIELDS()

    void OnEnable() override;
    void OnDisable() override;
    void OnFocus(bool focused) override;
    static void LookAtAll(); // each frame, at what was drawn last

    // ---- for Taps; times are those of Clock::RealTime
    static constexpr double kNever = -1e9;
    void Look(); // at what it says now
    bool IsRead() const { return !restsSince || says == Reading(); }
    double since = kNever;     // when it appeared, reacted again, or began to say what it says
    bool isKnown = false;      // it was there before that, and said something else
    double clickedAt = kNever; // the last time
    double feltAt = kNever;    // the first tap after `since` that was only felt
    double focusedAt = kNever; // when its window came to the front

private:
    bool IsInReach() const;
    std::string Reading() const;

    std::string says; // what stood there when it was last looked at; empty before that
    double changedAt = kNever;
    std::optional<double> restsSince; // while it is out of reach, or doesn't react
};

}
