// For tests of requests and keepers, without windows: a player with all keepers, and a server that answers as
// it is told (see TestServer). Tables are empty unless the test writes them.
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

// The constructor creates the keepers and signs in a player with fixed values. The destructor body
// runs before the bases go, so the keepers end while the server's transport and the folder still
// exist. The clock is stepped, so a test moves time by calling Run.
class RouteFixture : public TableFolder, protected TestServer {
protected:
    RouteFixture() {
        engine::Clock::SetStepped(true);
        engine::Settings::Open(folder / "settings.json");
        // The keepers have to be there before the player's fields are filled in below.
        Keepers::Create();
        Player().userId = "u1";
        Player().tag = int(ETagType::Newtag);
    }
    ~RouteFixture() override {
        Keepers::Destroy();
        engine::Clock::SetStepped(false);
    }

    void Run(double seconds = 0.2) { // in tenths
        // Rounded to whole tenths: 0.2 gives 2 steps, 0.25 gives 3, and 0.04 gives none, so then
        // neither the manager nor the transport moves.
        const long steps = std::lround(seconds * 10);
        for (long step = 0; step < steps; step++) {
            engine::Clock::Advance(0.1f);
            // Before the transport, so that what the manager sends here can be answered in the
            // same step.
            Module<WebRequestManager>::Instance()->Update();
            transport.Step();
        }
    }

private:
    template <class... Kept> struct Modules {
        static void Create() { (Module<Kept>::Create(), ...); }
        // Goes from left to right just as Create does, so WebRequestManager is the first to be
        // created and also the first to go. The end of a later one must not count on those listed
        // before it.
        static void Destroy() { (Module<Kept>::Destroy(), ...); }
    };
    using Keepers =
        Modules<WebRequestManager, UserInfoKeeper, MailDataKeeper, RankDataKeeper, EquipDataKeeper,
                BonusWheelDataKeeper, ShopDataKeeper, MatchInfoKeeper, WheelDataKeeper, AchievementDataKeeper,
                TournamentDataKeeper, FunPlayDataKeeper, FriendDataKeeper, FragmentManager, TokenManager,
                InviteManager, ClubManager, GiftBagManager, PerttyManager, ActivityManager>;
};

}
