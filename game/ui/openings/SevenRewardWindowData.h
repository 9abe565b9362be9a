// What the popup that offers to double a reward for a video is opened with.
#pragma once

namespace game {

struct AchievementData;

enum class DoubleRewardType { SevenReward, Achievement };

struct SevenRewardWindowData {
    DoubleRewardType type{};                      // as achieveData says, which decides
    const AchievementData* achieveData = nullptr; // its row, which stays; null: the seven days
};

}
