// For controls that cost something, or that can't be taken back: a tap only counts there if the player could
// see what the control says before the finger came down. So this notes, ten times a second, since when the
// control has been there and has said what it says. Taps.cpp has the rules that go by it.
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
    bool ignoresFetching = true; // a touch that brings the program's window to the front does only that
    // It undoes or confirms what taps in its place may have begun: none of those count, however many follow.
    bool waitsForPause = false;
    COMPONENT_FIELDS()

    void OnEnable() override;
    void OnDisable() override;
    void OnFocus(bool focused) override;
    static void NoteAll(); // each frame, by what was drawn last

    // ---- for Taps; times are those of Clock::RealTime
    static constexpr double kNever = -1e9;
    void Note();                             // what it says now, and whether it can be pressed
    double Since() const { return since; }   // when it appeared, reacted again, or began to say what it says
    bool IsKnown() const { return isKnown; } // it was seen before that: it has only changed, or rested
    // What it says now was in reach, so that more than its edge was seen.
    bool IsRead() const { return !restsSince || says == Reading(); }
    double FocusedAt() const { return focusedAt; } // when the program's window came to the front
    double clickedAt = kNever;                     // the last time; Taps sets this and the next
    double feltAt = kNever;                        // the first tap after Since() that did nothing

private:
    bool IsInReach() const;
    std::string Reading() const;
    void NoteReading(std::string reading, bool isBack);

    double since = kNever, focusedAt = kNever;
    bool isKnown = false;
    std::string says;                 // what stood there when it was last in reach; empty before that
    double changedAt = kNever;        // when that was last another text
    std::optional<double> restsSince; // while it is out of reach, or doesn't react
};

}
