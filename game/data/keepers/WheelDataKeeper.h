// The two lucky wheels, as the server last told of them. Depending on the wheel and the day, a spin is
// free, or costs watching a video or cash.
#pragma once
#include "common/records/WheelRecords.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Countdown.h"

namespace game {

class WheelDataKeeper : public engine::Entity {
public:
    struct Wheel : WheelInfo {
        Countdown untilVideo; // until a video gives a spin
    };
    std::optional<Wheel> freeWheelInfo, superWheelInfo;
    void UpdateWheelData(const WheelInfo& info);
    double GetWheelAdRemainTime(EWheelType type) const; // seconds until a video gives a spin
    int GetWheelDotCount() const;                       // spins that cost no cash, for a red dot
    bool IsSubscriptionJump() const; // the super wheel has a free spin, since the player is a subscriber

private:
    void OnLoginSuccess();
    void OnSubscribed();

    engine::Connection loginSuccess =
        SignalMgr::Subscribe<EGameEvent::LoginSuccess>(this, &WheelDataKeeper::OnLoginSuccess);
    engine::Connection subscribed =
        SignalMgr::Subscribe<EGameEvent::SubscriptionSyncData>(this, &WheelDataKeeper::OnSubscribed);
};

}
