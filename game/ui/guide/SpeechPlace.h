// Where the guide's speech lies: beside its control, where it is seen and hides no price. y is upwards:
//
//       host
//     [ speech ]        [control]
//       arrow             arrow  host
//     [control]         [ speech ]
#pragma once
#include "engine/math/Vectors.h"

#include <vector>

namespace game {

inline constexpr float kArrowRoom = 220; // between the control and the speech
inline constexpr float kHostSinks = -10; // below the speech's upper edge, behind it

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
