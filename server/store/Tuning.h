// The package's tuning files, which the game's throws depend on.
#pragma once
#include "common/lane/ThrowTuning.h"

#include <filesystem>

namespace game::server {

struct Tuning {
    explicit Tuning(const std::filesystem::path& package);
    GameConfiguration game;
    BowlingPlayDataConfiguration bowling;
};

}
