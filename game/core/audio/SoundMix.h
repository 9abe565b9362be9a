// How loud sound effects are beside each other.
#pragma once
#include "game/core/audio/AudioEnum.h"

#include <vector>

namespace game {

bool ComesByTheDozen(AudioEnum audio); // pins, coins and cards, which are heard side by side

class SoundMix {
public:
    // Which share of the sound volume an effect gets that begins now. Of those that come by the dozen, each
    // is softer for those just before it, so that their sum grows slowly: many together would overload.
    float Join(AudioEnum audio);

private:
    std::vector<double> crowd; // when the latest that come by the dozen began, on the real-time clock
};

}
