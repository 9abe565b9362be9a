// The lucky wheels.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

enum class EWheelType { FreeWheel, SuperWheel };
enum class EWheelSpinType { Free, Ad, Cash };

struct WheelInfo {
    EWheelType wheelType{};
    std::string wheelUuid;
    std::vector<int> wheelItemIdList;
    EWheelSpinType spinType{};
    std::int64_t adRemainCD = 0; // seconds until a video gives a spin
    int adRemainCnt = 0;
    FIELDS(wheelType, wheelUuid, wheelItemIdList, spinType, adRemainCD, adRemainCnt)
};

struct WheelDataRequest {
    RequestPlayer requestPlayer;
    std::vector<EWheelType> wheelTypes;
    FIELDS(requestPlayer, wheelTypes)
};

struct WheelDataResponse {
    std::vector<WheelInfo> wheelInfos;
    FIELDS(wheelInfos)
};

struct WheelSpinRequest {
    RequestPlayer requestPlayer;
    std::string wheelUuid;
    EWheelSpinType wheelType{};
    FIELDS(requestPlayer, wheelUuid, wheelType)
};

struct WheelSpinResult {
    std::optional<WheelInfo> wheelInfo;
    int resultIndex = 0;
    std::vector<RewardItem> rewardItems;
    FIELDS(wheelInfo, resultIndex, rewardItems)
};

}
