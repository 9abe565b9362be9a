// The two files of the package that shape throws: see common/lane/ThrowTuning.h. The server
// judges throws by them, and sparring partners make some.
#pragma once
#include "common/lane/ThrowTuning.h"

namespace game::server {

struct Tuning {
    GameConfiguration game;
    BowlingPlayDataConfiguration bowling;
};

}
