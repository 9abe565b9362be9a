// Rows of tables that design data may come with, for whoever wants to read them. Games and servers don't.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

// What a match on the ladder could bring besides, by its league.
struct EloProductionData {
    int id = 0;
    int eloId = 0;
    int coinOdds = 0;
    std::vector<int> coinRange;
    int cashOdds = 0;
    std::vector<int> cashRange;
    std::vector<EquipQuality> equipQuality;
    std::vector<int> equipQualityOdds;
    CurrencyType rewardCurrencyType{};
    std::vector<int> rewardRange;
    int winExp = 0, loseExp = 0;
    FIELDS(id, eloId, coinOdds, coinRange, cashOdds, cashRange, equipQuality, equipQualityOdds,
           rewardCurrencyType, rewardRange, winExp, loseExp)
};

// The fun modes that are open on a day.
struct ActivityOpenData {
    int id = 0;
    int day = 0;
    std::vector<FunPlayType> type;
    FIELDS(id, day, type)
};

// All single levels in one asset, each with its lane.
struct NewLevelConfig {
    int levelId = 0;
    int round = 1;
    int bowlingScene = 0; // SceneConfigData id
    FIELDS(levelId, round, bowlingScene)
};
struct LevelConfiguration {
    std::string version;
    std::vector<NewLevelConfig> levelConfigs;
    FIELDS(version, levelConfigs)
};

}
