// Services that the application drives and that don't do their work yet. Each gets a file of its own with it.
#pragma once
#include "game/core/boot/Singleton.h"
#include "game/core/services/FacebookHelper.h"
#include "game/core/services/MoPubAdManager.h"
#include "game/data/tables/MatchTables.h"
#include "game/net/api/NetworkManager.h"
#include "game/net/records/RewardRecords.h"

#include <set>

namespace game {

class GameRequestManager : public engine::Entity {
public:
    void Update() {}
};
class PerttyManager : public Singleton<PerttyManager> {
public:
    void Update() {}
};
class ActivityManager : public Singleton<ActivityManager> {
public:
    void Update() {}
};
// Limits how long minors play.
class AntiAddictionSdkManager : public Singleton<AntiAddictionSdkManager> {
public:
    void OnForceQuit() {}
    void LogoutRs() {}
    void ClearData() {}
};
class GiftBagManager : public Singleton<GiftBagManager> {
public:
    void ClearData() {}
};
class IAPManager : public MonoSingleton<IAPManager> {};

// What opens as the player gets on; everything is open yet.
class UserFeatureManager : public Singleton<UserFeatureManager> {
public:
    bool TryToUnlock(Features) { return true; }
};

class MailDataKeeper : public engine::Entity {};
class RankDataKeeper : public engine::Entity {};
class BonusWheelDataKeeper : public engine::Entity {
public:
    std::optional<BonusInfo> bonusInfo;
};
class ShopDataKeeper : public engine::Entity {
public:
    std::vector<ShopPackage> shopPackageList;
    std::set<std::string> checkedPackages; // by uuid: the player has seen them
    bool IsPackageChecked(const std::string& uuid) const { return checkedPackages.contains(uuid); }
};
class WheelDataKeeper : public engine::Entity {};
class AchievementDataKeeper : public engine::Entity {
public:
    std::vector<AchievementItem> achievements;
    // Those with a reward, each only once.
    std::vector<AchievementItem> AccomplishedAchievements() {
        std::vector<AchievementItem> fresh;
        for (const AchievementItem& item : achievements)
            if (item.status == EAchievementStatus::Reward && told.insert(item.id).second)
                fresh.push_back(item);
        return fresh;
    }

private:
    std::set<int> told;
};
class TournamentDataKeeper : public engine::Entity {};
class FunPlayDataKeeper : public engine::Entity {};
class FriendDataKeeper : public engine::Entity {};

class PlayModule : public engine::Entity {
public:
    void Update() {}
};
class NewMatchPlay : public PlayModule {};
class RTMatchPlay : public PlayModule {};
class ToturialPlay : public PlayModule {};
class DrunkBowlingPlay : public PlayModule {};
class DominoBowlingPlay : public PlayModule {};
class StrikeMasterPlay : public PlayModule {};
class BowlingChallengePlay : public PlayModule {};

}
