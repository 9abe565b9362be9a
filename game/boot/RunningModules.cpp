#include "game/boot/RunningModules.h"

#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/RankDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/FacebookHelper.h"
#include "game/data/managers/FragmentManager.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/data/managers/InviteManager.h"
#include "game/data/managers/PerttyManager.h"
#include "game/data/managers/TokenManager.h"
#include "game/net/GameRequestManager.h"

namespace game {

namespace {

// They are created and destroyed in this order, so that the last one still sends what the others have to say
// as they end. Those that listen to the same signal also hear it in this order.
template <class... T> struct ModuleList {
    static void Create() { (Module<T>::Create(), ...); }
    static void Destroy() { (Module<T>::Destroy(), ...); }
};
using Modules =
    ModuleList<UserInfoKeeper, MailDataKeeper, RankDataKeeper, EquipDataKeeper, BonusWheelDataKeeper,
               GameDataHub, ShopDataKeeper, MatchInfoKeeper, WheelDataKeeper, AchievementDataKeeper,
               TournamentDataKeeper, FunPlayDataKeeper, FacebookHelper, FriendDataKeeper, FragmentManager,
               TokenManager, InviteManager, ClubManager, GiftBagManager, PerttyManager, ActivityManager,
               BowlingChallengeManager, GameRequestManager>;

}

void RunningModules::Create() { Modules::Create(); }
void RunningModules::Destroy() { Modules::Destroy(); }

}
