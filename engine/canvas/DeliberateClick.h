// For controls that cost something, or that can't be taken back. A tap on one counts if the player could see
// what the control says before the finger came down. Otherwise the control only shows that it felt the tap,
// and the next one counts, unless it follows faster than anybody can react. Whoever was tapping there already
// may not look at all: then the next tap asks, as all do on an offer that has only just opened by itself, and
// those of a finger that stays where it has just paid. A control begins anew when it appears, is no longer
// covered, reacts again, or says something else.
#pragma once
#include "engine/math/Vectors.h"
#include "engine/scene/Component.h"

#include <functional>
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
    void Look();
    // A finger comes down now at this point of the world. It has been tapping there since `there`, and hasn't
    // been elsewhere or rested for long since `here`.
    enum class Tap { Felt, Doubted, Meant };
    Tap Judge(Vec3 place, double there, double here);
    void Refuse() {
        if (refusedAt < since) refusedAt = Now();
    }
    void Accept() { acceptedAt = Now(); }

    void OnEnable() override;
    void OnDisable() override;

private:
    static constexpr double kNever = -1e9;
    static double Now();
    void NoteRest();
    bool IsInReach() const;
    std::string Reading() const;

    Vec3 touched; // where it was, from its own origin: that part of it may be the only one in sight
    std::string says;
    bool isSeen = false, isUnasked = false, isOffered = false, isKnown = false;
    double since = kNever, seenAt = kNever, lookedAt = kNever, changedAt = kNever;
    double refusedAt = kNever, acceptedAt = kNever; // refused: first, as it is now
    std::optional<double> restsSince;
    int changes = 0; // in a row
};

}
