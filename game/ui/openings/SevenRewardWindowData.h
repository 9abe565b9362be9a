// What the popup that offers to double a reward for a video is opened with.
#pragma once

namespace game {

struct AchievementData;

enum class DoubleRewardType { SevenReward, Achievement };

struct SevenRewardWindowData {
    DoubleRewardType type{}; // as achieveData says, which decides
    // The row of the achievement whose reward it is; it stays. Null: it is today's of the seven days.
    const AchievementData* achieveData = nullptr;
};

}
