// The lucky wheels.
#pragma once
#include "common/records/WheelRecords.h"
#include "engine/base/Event.h"
#include "game/core/util/Countdown.h"

namespace game {

class WheelDataKeeper : public engine::Entity {
public:
    WheelDataKeeper();

    std::optional<WheelInfo> freeWheelInfo, superWheelInfo;
    void UpdateWheelData(const WheelInfo& info);
    double GetWheelAdRemainTime(EWheelType type) const; // seconds until a video gives a spin
    int GetWheelDotCount() const;
    bool IsSubscriptionJump() const; // a subscriber's free spin waits on the super wheel

private:
    void OnLoginSuccess();
    void OnSubscribed();

    Countdown freeWheelTime, superWheelTime;
    engine::Connection loginSuccess, subscribed;
};

}
