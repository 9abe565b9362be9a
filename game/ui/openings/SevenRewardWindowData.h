// What the popup is opened with that doubles a reward for a video.
#pragma once

namespace game {

struct AchievementData;

enum class DoubleRewardType { SevenReward, Achievement };

struct SevenRewardWindowData {
    DoubleRewardType type{};
    const AchievementData* achieveData = nullptr; // its row, for that type
};

}
