// The gifts that wait for the player.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/RewardRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "engine/base/Event.h"
#include "engine/scene/Task.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

class BonusWheelDataKeeper : public engine::Entity {
public:
    BonusWheelDataKeeper();

    std::optional<GameBulletin> gameBulletin;
    bool bulletinShowed = false;

    std::optional<BonusInfo> bonusInfo;
    void StoreBonusInfo(const BonusInfo& info);

    // ---- free rewards; null when there is none
    const FreeRewardInfo* GetFreeRewardInfo(int id) const;
    double GetFreeRewardCD(int id) const; // seconds until it can be taken
    void UpdateFreeRewardInfo(const FreeRewardInfo& info);
    int GetFreeRewardDotCount() const; // all that can be taken on that page, except for a video

    // ---- tasks
    int watchedVideoNum() const { return bonusInfo ? bonusInfo->watchedVideoNum : 0; }
    Countdown videoResetTime;
    bool CanRewardVideoTask() const;
    bool CanRewardBindFacebook() const;

    // ---- the gift of each day
    const SevenDayInfo* GetSevenDayInfo() const { return bonusInfo ? &bonusInfo->sevenDayInfo : nullptr; }
    bool IsSevenDayRewardAvailable() const { return bonusInfo && bonusInfo->sevenDayInfo.canReward; }
    void UpdateSevenDayInfo(const SevenDayInfo& info);

    // ---- the package that sometimes falls from the sky
    std::string skyFallPackageUuid; // empty: none
    int skyFallPackageId = 0;
    bool HasSkyFallPackage() const { return !skyFallPackageUuid.empty(); }
    void StoreSkyFallPackageInfo(const std::string& uuid, int id);
    void RemoveSkyFallPackage() { StoreSkyFallPackageInfo({}, 0); }
    void CheckSyncSkyFallPackage(); // whether there is one now: then it falls

private:
    void OnLoginSuccess();
    void OnWatchAdSuccess();
    static engine::Task AskTomorrow(double seconds);
    void OnGetSkyFallPackageInfo(EErrorCode code, const std::string& info);

    std::map<int, Countdown> freeRewardTimes;
    engine::TaskHandle asking;
    engine::Connection loginSuccess, watchAdSuccess;
};

inline BonusWheelDataKeeper& Bonus() { return *Module<BonusWheelDataKeeper>::Instance(); }

}
