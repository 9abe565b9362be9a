// What the popup that offers to double a reward for a video is opened with.
#pragma once

namespace game {

struct AchievementData;

enum class DoubleRewardType { SevenReward, Achievement };

struct SevenRewardWindowData {
    DoubleRewardType type{}; // whose reward it is: today's of the seven days, or an achievement's
    const AchievementData* achieveData = nullptr; // its row, which stays; null for the seven days
};

}
