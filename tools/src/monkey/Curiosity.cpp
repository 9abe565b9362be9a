/*
 * Rates controls by how seldom they were touched and by what their last touch has led to. Touch
 * remembers a name, and the next Look credits it with the best promise then on the screen, so
 * worth flows back along the way to something new.
 */
#include "tools/src/monkey/Curiosity.h"

#include "game/ui/framework/UIManager.h"

#include <cstdio>

using namespace game;

void Curiosity::Look(const std::vector<SeenControl>& seen) {
    constexpr float kFarther = 0.9f; // what leads to something promises nearly as much
    float best = 0;
    for (const SeenControl& control : seen) {
        if (control.window) seenWindows.insert(&control.window->Type());
        best = std::max(best, Promise(control));
    }
    if (touched.empty()) return;
    // If the best control on the next screen promises 1, the touched one gets 0.9, and one that
    // leads to that gets 0.81.
    known[touched].promise = best * kFarther;
    touched.clear();
}

Curiosity::Known Curiosity::KnownOf(const SeenControl& control) const {
    const auto found = known.find(control.name);
    return found == known.end() ? Known() : found->second;
}

// 1 for a control that it has never touched, then less and less.
float Curiosity::Novelty(const SeenControl& control) const {
    // An untouched control elsewhere counts 0.002, less than a wanted one after 400 touches,
    // 1/401.
    constexpr float kElsewhere = 0.002f; // outside the window that it seeks
    const float novelty = 1 / float(1 + KnownOf(control).touches);
    const bool isWanted =
        !window || (control.window && &control.window->Type() == Windows::KindOf(*window).type);
    return isWanted ? novelty : novelty * kElsewhere;
}

float Curiosity::Promise(const SeenControl& control) const {
    // With no window to seek, an untouched one gets 2, and Look passes on 1.8 to what led there.
    if (wantsToThrow && control.name.ends_with("/play")) return 1 + Novelty(control);
    return std::max(Novelty(control), KnownOf(control).promise);
}

void Curiosity::Touch(const std::string& control) {
    touched = control;
    known[control].touches++;
}

bool Curiosity::HasBeenAt(EWindow id) const { return seenWindows.contains(Windows::KindOf(id).type); }

void Curiosity::Report() const {
    std::printf("Touched %zu controls in %zu windows:", known.size(), seenWindows.size());
    for (const EWindow id : WindowIds())
        if (HasBeenAt(id)) std::printf(" %s", NameOf(id));
    std::printf("\n");
}
