// What the window that tells the result of a fun mode is opened with.
#pragma once
#include "common/records/FunPlayRecords.h"

namespace game {

struct FunPlayResultWindowData {
    FunPlayType mode{};
    int score = 0;
    ScoreGrade scoreGrade{};
    std::optional<RewardItem> rewardItem; // none: this result brings nothing
};

}
