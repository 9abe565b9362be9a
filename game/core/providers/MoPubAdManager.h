// Videos that players watch for a reward. There is no provider yet; for makers, `testVideos` answers.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Entity.h"

#include <functional>

namespace game {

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
