// The two files of the package that shape throws: see common/lane/ThrowTuning.h. The server has them, so that
// it can judge throws, and sparring partners can make some.
#pragma once
#include "common/lane/ThrowTuning.h"

namespace game::server {

struct Tuning {
    GameConfiguration game;
    BowlingPlayDataConfiguration bowling;
};

}
