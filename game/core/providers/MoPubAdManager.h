// Videos that players watch for a reward. There is no provider yet; for makers, `testVideos` answers.
#pragma once
#include "engine/base/Entity.h"

#include <functional>

namespace game {

// What the reward is for. The numbers are sent.
enum class EVideoChannel {
    None,
    single_double_video,
    single_unlock_video,
    single_lose_video,
    arena_video,
    free_wheel_video,
    drunk_chance_video,
    domino_chance_video,
    strike_chance_video,
    coins_video,
    cash_video,
    card_video,
    box_video,
    tournament_chance_video,
    coin_not_video,
    cash_not_video,
    sevenday_reward_video,
    skyfall_package_video,
    lucky_reward_video,
    bonus_double_cash
};

class MoPubAdManager : public engine::Entity {
public:
    static inline bool testVideos = false; // there always is one, and it counts as watched

    void Initialize() {}
    // With `load`, one is fetched when none is ready.
    static bool IsVideoAvailable(bool /*load*/ = false) { return testVideos; }
    static void ShowVideo(EVideoChannel, std::function<void(bool watched)> callback) {
        if (callback) callback(testVideos);
    }
};

}
