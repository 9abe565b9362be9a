// The signed-in player's state, as the server last told it.
#pragma once
#include "common/records/CommonRecords.h"

#include <cstdint>
#include <vector>

namespace game {

class UserInfoKeeper : public engine::Entity {
public:
    PlayerInfo playerInfo;
    int eloScore = 0;
    int tag = 0; // 1: plays in the league
    std::int64_t coin = 0, cash = 0;
    int loginDay = 0, matchCount = 0;
    int drunkPlay = 0, dominoPlay = 0, strikePlay = 0, equipLevelupCnt = 0; // how often
    bool guideEquipPin = false;
    int questStatus = 0; // a bit for each question answered; negative: no questions
    bool disableQuest() const { return questStatus < 0; }
    bool IsQuestAnswered(int questId) const { return questStatus >> (questId % 32) & 1; }
    int currentLevel = -1; // the highest single level that was passed
    void PassLevel(int levelId) { currentLevel = std::max(currentLevel, levelId); }
    std::vector<int> characterIds; // one of them becomes the player's picture
};

}
