#include "tools/src/monkey/Curiosity.h"

#include "game/ui/framework/UIManager.h"

#include <cstdio>

using namespace game;

void Curiosity::Look(const std::vector<SeenControl>& seen) {
    constexpr float kFarther = 0.9f; // what leads to something promises nearly as much
    float best = 0;
    for (const SeenControl& control : seen) {
        if (control.window) visits[&control.window->Type()]++;
        best = std::max(best, Promise(control));
    }
    if (touched.empty()) return;
    known[touched].promise = best * kFarther;
    touched.clear();
}

// 1 for a control that it has never touched, then less and less.
float Curiosity::Novelty(const SeenControl& control) const {
    constexpr float kElsewhere = 0.002f; // outside the window that it seeks
    const auto found = known.find(control.name);
    const float novelty = 1 / float(1 + (found == known.end() ? 0 : found->second.touches));
    const bool isWanted =
        !window || (control.window && &control.window->Type() == Windows::KindOf(*window).type);
    return isWanted ? novelty : novelty * kElsewhere;
}

float Curiosity::Promise(const SeenControl& control) const {
    if (wantsToThrow && control.name.ends_with("/play")) return 1 + Novelty(control);
    const auto found = known.find(control.name);
    return std::max(Novelty(control), found == known.end() ? 0 : found->second.promise);
}

void Curiosity::Touch(const std::string& control) {
    touched = control;
    known[control].touches++;
}

bool Curiosity::HasBeenAt(EWindow id) const { return visits.contains(Windows::KindOf(id).type); }

void Curiosity::Report() const {
    std::printf("Touched %zu controls in %zu windows:", known.size(), visits.size());
    for (const EWindow id : WindowIds())
        if (HasBeenAt(id)) std::printf(" %s", NameOf(id));
    std::printf("\n");
}
