// Where the guide's speech lies: beside the control that it is about, where it can be seen and hides no
// price. An arrow lies between them, and the host stands on the speech. Lengths are canvas units.
#pragma once
#include "engine/math/Vectors.h"

#include <vector>

namespace game {

inline constexpr float kArrowRoom = 220; // between the control and the speech
inline constexpr float kHostSinks = -10; // behind the speech

struct SpeechSetting {
    engine::Rect control, screen;
    engine::Vec2 size; // of the speech
    std::vector<engine::Rect> prices;
    bool isAboveAsked; // the control; else below it. If only the other side has room, that is taken
};

struct SpeechPlace {
    float x, foot; // of its middle, and of its lower edge
    float hostX;   // from its middle
    bool isAbove;
};

SpeechPlace PlaceSpeech(const SpeechSetting& given);

}
