// What the windows of the fun modes tell of each.
#pragma once
#include "common/records/Enums.h"

namespace game {

struct FunMode {
    const char *title, *rule, *stage; // two terms, and the layout of its picture
    EVideoChannel video;              // for another try
    const char* videoEvent;
    void (*start)();
};
const FunMode& FunModeOf(FunPlayType type);

}
