// What a reply has given is seen: at once, or when the player is back on a page, whatever came between.
#include "engine/base/Clock.h"
#include "game/core/state/GameFramework.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"
#include "server/net/DirectServers.h"
#include "server/store/Route.h"
#include "tools/stage/expectations/Expectation.h"

#include <set>

using namespace engine;
using namespace game;

namespace {

// What they give is shown by a chest, or by the panel for rewards.
const std::set<std::string_view> kGiving{"AchievementReceive",
                                         "ActivityRewrad",
                                         "ClubRankAward",
                                         "GetInviteAward",
                                         "GetSkyFallPackage",
                                         "InboxReceiveEmail",
                                         "LimitFreeGiftBag",
                                         "OpenClubFreeBox",
                                         "RewardReceiveFreeCoin",
                                         "RewardReceiveBonusDouble",
                                         "RewardReceiveDailyReward",
                                         "RewardReceiveTaskReward",
                                         "ShopBuyMaterial",
                                         "ShopBuyPackage",
                                         "ShopUnlockBox",
                                         "SpinReceive",
                                         "TokenAward",
                                         "UploadCheckpointDouble",
                                         "UserGetLuckyReward"};

class GainsAreSeen final : public Expectation {
    void EachFrame() override {
        const UIManager& ui = UIManager::Instance();
        if (!GameFramework::IsLoginSuccess) { // what was on its way then never arrives
            std::erase_if(owed, [](const Gain& gain) { return !gain.hasArrived; });
            return;
        }
        if (const WindowBase* chest = ui.GetPopupWindow(EWindow::OpenBox)) {
            closedChestOf = chest->Unseen().has_value() ? Player().userId : "";
            owed.clear();
        }
        if (ui.InFront() == EFront::Reward) owed.clear();
        if (!ui.loadingShow())
            for (Gain& gain : owed) gain.hasArrived = true;
    }

    void AtRest() override {
        const UIManager& ui = UIManager::Instance();
        const WindowBase* top = ui.GetTop();
        const bool isBack = GameFramework::IsLoginSuccess && ui.InFront() == EFront::Page &&
                            !Windows::KindOf(top->WindowId()).isLane;
        if (!isBack) return;
        for (const Gain& gain : std::exchange(owed, {}))
            if (gain.player == Player().userId) Tell("what the player got was never shown: ", gain.route);
        if (std::exchange(closedChestOf, {}) == Player().userId) Tell("a chest was never opened");
    }

    void OnAnswered(const server::Route& route, EErrorCode status) {
        constexpr double kTrouble = 60; // seconds: answers may get lost
        const bool isSure = Clock::RealTime() - DirectTransport::lastTrouble > kTrouble;
        // During a restart there is no player, and nothing arrives.
        if (GameFramework::IsLoginSuccess && status == EErrorCode::None && isSure &&
            kGiving.contains(route.key))
            owed.push_back({route.key, Player().userId});
    }

    struct Gain {
        std::string route, player;
        bool hasArrived = false;
    };
    std::vector<Gain> owed;    // until something is shown
    std::string closedChestOf; // a player who hasn't seen all of it
    Connection answers = server::DirectServers::answered.Add(
        [this](const server::Route& route, EErrorCode status) { OnAnswered(route, status); });
};

}

EXPECTATION(GainsAreSeen)
