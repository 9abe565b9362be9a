#include "game/core/audio/SoundMix.h"

#include "engine/base/Clock.h"

#include <cmath>

namespace game {

namespace {
// Pins are the loudest thing of a match, and the cheer for a strike; all else leaves them room.
constexpr float LevelOf(AudioEnum audio) {
    constexpr float kCall = 0.65f, kCoin = 0.3f, kSetDown = 0.45f, kLevelLost = 0.7f, kChest = 0.8f;
    switch (audio) {
    case AudioEnum::strike:
    case AudioEnum::spare:
        return 1;
    case AudioEnum::singleFail:
        return kLevelLost;
    case AudioEnum::getCoin:
    case AudioEnum::coinHit:
        return kCoin;
    case AudioEnum::ballHitGround:
        return kSetDown;
    case AudioEnum::chestOpen:
        return kChest;
    default:
        return IsCall(audio) ? kCall : 1;
    }
}
}

bool ComesByTheDozen(AudioEnum audio) {
    return IsImpact(audio) || audio == AudioEnum::getCoin || audio == AudioEnum::coinHit ||
           audio == AudioEnum::seasonRewardItem;
}

float SoundMix::Join(AudioEnum audio) {
    constexpr double kTogether = 0.1;
    const float level = LevelOf(audio);
    if (!ComesByTheDozen(audio)) return level;
    const double now = engine::Clock::RealTime();
    std::erase_if(crowd, [&](double began) { return now - began > kTogether; });
    const float share = level / std::pow(1 + float(crowd.size()), 0.35f);
    crowd.push_back(now);
    return share;
}

}
