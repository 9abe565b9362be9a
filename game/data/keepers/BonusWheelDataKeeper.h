// The gifts that wait for the player: free ones, those for tasks, that of each day, and packages that fall
// from the sky. Also the server's bulletin.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/RewardRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "engine/scene/Task.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Countdown.h"

namespace game {

class BonusWheelDataKeeper : public engine::Entity {
public:
    std::optional<GameBulletin> gameBulletin;
    bool bulletinShowed = false;

    std::optional<BonusInfo> bonusInfo; // what the server has told of most of the following
    void StoreBonusInfo(const BonusInfo& info);

    // ---- free rewards
    const FreeRewardInfo* GetFreeRewardInfo(int id) const; // null when there is none
    double GetFreeRewardCD(int id) const;                  // seconds until it can be taken
    void UpdateFreeRewardInfo(const FreeRewardInfo& info);
    // For a red dot: how much can be taken on their page, tasks included, without watching a video.
    int GetFreeRewardDotCount() const;
    // Whether a reward can be taken that never needs a video.
    bool IsFreeRewardAvailable() const { return CountFreeRewards(false) > 0; }

    // ---- tasks
    int watchedVideoNum() const { return bonusInfo ? bonusInfo->watchedVideoNum : 0; }
    Countdown videoResetTime; // until videos begin to count for a new task
    bool CanRewardVideoTask() const;
    bool CanRewardBindFacebook() const;

    // ---- the gift of each day; null before the server has told
    const SevenDayInfo* GetSevenDayInfo() const { return bonusInfo ? &bonusInfo->sevenDayInfo : nullptr; }
    bool IsSevenDayRewardAvailable() const { return bonusInfo && bonusInfo->sevenDayInfo.canReward; }
    void UpdateSevenDayInfo(const SevenDayInfo& info) {
        if (bonusInfo) bonusInfo->sevenDayInfo = info;
    }

    // ---- the package that sometimes falls from the sky
    std::string skyFallPackageUuid; // empty if there is none
    int skyFallPackageId = 0;
    bool HasSkyFallPackage() const { return !skyFallPackageUuid.empty(); }
    void StoreSkyFallPackageInfo(const std::string& uuid, int id) {
        skyFallPackageUuid = uuid;
        skyFallPackageId = id;
    }
    void RemoveSkyFallPackage() { StoreSkyFallPackageInfo({}, 0); }
    // Asks the server for one, and lets it fall. Defined in game/ui/actions, with the window that shows it.
    void CheckSyncSkyFallPackage();

private:
    void OnLoginSuccess();
    void OnWatchAdSuccess();
    void AskAfter(double seconds);
    int CountFreeRewards(bool withVideos) const;                            // that can be taken now
    void OnGetSkyFallPackageInfo(EErrorCode code, const std::string& info); // also in game/ui/actions

    std::map<int, Countdown> freeRewardTimes; // by their ids
    engine::TaskHandle asking;                // for the next day's gifts
    engine::Connection loginSuccess =
        SignalMgr::Subscribe<EGameEvent::LoginSuccess>(this, &BonusWheelDataKeeper::OnLoginSuccess);
    engine::Connection watchAdSuccess =
        SignalMgr::Subscribe<EGameEvent::WatchAdSuccess>(this, &BonusWheelDataKeeper::OnWatchAdSuccess);
};

inline BonusWheelDataKeeper& Bonus() { return *Module<BonusWheelDataKeeper>::Instance(); }

}
