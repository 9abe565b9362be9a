// Requests about the two lucky wheels, and the replies.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class EWheelType { FreeWheel, SuperWheel };
enum class EWheelSpinType { Free, Ad, Cash }; // what the next spin costs: nothing, a video or cash

struct WheelInfo {
    EWheelType wheelType{};
    std::string wheelUuid;            // another one after each spin
    std::vector<int> wheelItemIdList; // what it shows, in order: WheelData ids
    EWheelSpinType spinType{};
    std::int64_t adRemainCD = 0; // seconds until a video gives a spin
    int adRemainCnt = 0;         // spins that videos still give today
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
    EWheelSpinType wheelType{}; // what the spin costs, in spite of its name
    FIELDS(requestPlayer, wheelUuid, wheelType)
};

struct WheelSpinResult {
    std::optional<WheelInfo> wheelInfo; // the wheel after the spin
    int resultIndex = 0; // where it has stopped, as a place in the list above; -1: it wasn't spun
    std::vector<RewardItem> rewardItems;
    FIELDS(wheelInfo, resultIndex, rewardItems)
};

}
