// What the monkey knows of the controls that it has seen: where it has been least, and what leads there.
#pragma once
#include "tools/stage/Hands.h"

#include <map>
#include <optional>
#include <set>

namespace engine {
struct ComponentType;
}

class Curiosity {
public:
    // Given a window, all else is hardly worth a touch.
    explicit Curiosity(std::optional<game::EWindow> window) : window(window) {}

    bool wantsToThrow = false; // whatever leads to a play comes first

    // Call it whenever it looks at the screen: it learns what its last touch has led to.
    void Look(const std::vector<SeenControl>& seen);
    // How much a touch is worth, for itself or for what follows.
    float Promise(const SeenControl& control) const;
    void Touch(const std::string& control);
    void Expect(const std::string& control) { known[control].promise = 1; } // it is on the way to the window

    bool HasBeenAt(game::EWindow id) const;
    void Report() const; // prints where it has been

private:
    struct Known {
        int touches = 0;
        float promise = 0; // how much that is new lies behind it, 0 to 1
    };
    Known KnownOf(const SeenControl& control) const;
    float Novelty(const SeenControl& control) const;

    std::map<std::string, Known> known; // controls, by name
    std::string touched;                // last; empty once it has seen where that leads
    const std::optional<game::EWindow> window;
    std::set<const engine::ComponentType*> seenWindows; // of which it saw a control
};
