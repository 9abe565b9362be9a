// The tuning files of the package, as games throw by them.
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
