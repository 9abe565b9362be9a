#include "game/simulation/TuningAssets.h"

#include "engine/base/Log.h"
#include "game/core/log/GameException.h"
#include "game/core/util/LoadResource.h"

namespace game {

namespace {
template <class T> T Load(const char* name) {
    if (auto asset = LoadResource<T>(name)) return *asset;
    throw GameException(engine::Concat("Missing ", name, " resources"));
}
}

GameConfiguration& Tuning() {
    static auto config = Load<GameConfiguration>("GameConfiguration");
    return config;
}

BowlingPlayDataConfiguration& BowlingPlayConfig() {
    static auto config = Load<BowlingPlayDataConfiguration>("BowlingPlayDataConfig");
    return config;
}

}
