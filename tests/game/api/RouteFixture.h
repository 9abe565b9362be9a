#pragma once
#include "engine/base/Settings.h"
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
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/FragmentManager.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/data/managers/InviteManager.h"
#include "game/data/managers/PerttyManager.h"
#include "game/data/managers/TokenManager.h"
#include "game/net/Session.h"
#include "game/net/WebRequestManager.h"
#include "tests/game/api/TestServer.h"
#include "tests/game/data/TableFolder.h"

namespace game {

// A player with all keepers, and a server that answers as it is told.
class RouteFixture : public TableFolder, protected TestServer {
protected:
    RouteFixture() {
        engine::Clock::SetStepped(true);
        engine::Settings::Open(folder / "settings.json");
        Modules([]<class T>() { Module<T>::Create(); });
        Player().userId = "u1";
        Player().tag = int(ETagType::Newtag);
    }
    ~RouteFixture() override {
        Modules([]<class T>() { Module<T>::Destroy(); });
        engine::Clock::SetStepped(false);
    }

    static UserInfoKeeper& Player() { return *Module<UserInfoKeeper>::Instance(); }
    static EquipDataKeeper& Equipment() { return *Module<EquipDataKeeper>::Instance(); }

    void Run(double seconds = 0.2) {
        for (; seconds > 0; seconds -= 0.1) {
            engine::Clock::Advance(0.1f);
            Module<WebRequestManager>::Instance()->Update();
            transport.Step();
        }
    }

private:
    template <class F> static void Modules(F each) {
        [&]<class... T>(std::tuple<T...>*) {
            (each.template operator()<T>(), ...);
        }(static_cast<std::tuple<
              WebRequestManager, UserInfoKeeper, MailDataKeeper, RankDataKeeper, EquipDataKeeper,
              BonusWheelDataKeeper, ShopDataKeeper, MatchInfoKeeper, WheelDataKeeper, AchievementDataKeeper,
              TournamentDataKeeper, FunPlayDataKeeper, FriendDataKeeper, FragmentManager, TokenManager,
              InviteManager, ClubManager, GiftBagManager, PerttyManager, ActivityManager>*>(nullptr));
    }
};

}
