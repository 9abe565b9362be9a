// The three fun modes, each open on some days: what their windows show of each, and how it starts.
#pragma once
#include "common/records/Enums.h"

namespace game {

struct FunMode {
    const char *title, *rule; // keys of texts
    const char* stage;        // the layout of its picture
    EVideoChannel video;      // the one that gives another try
    const char* videoEvent;   // what analytics call it
    void (*start)();
};
const FunMode& FunModeOf(FunPlayType type); // any but BowlingChallenge, which has windows of its own

}
