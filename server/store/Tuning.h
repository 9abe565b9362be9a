// The two files of the package that shape throws: see common/lane/ThrowTuning.h. The server has them, so that
// it can judge throws, and sparring partners can make some.
#pragma once
#include "common/lane/ThrowTuning.h"

#include <filesystem>

namespace game::server {

struct Tuning {
    explicit Tuning(const std::filesystem::path& package); // a missing or damaged file is a Fault
    GameConfiguration game;
    BowlingPlayDataConfiguration bowling;
};

}
