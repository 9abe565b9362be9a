// Whatever the server gives the player is shown: at once, or when the player is back on a page.
#include "engine/base/Clock.h"
#include "game/core/state/GameFramework.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"
#include "server/net/DirectServers.h"
#include "server/store/Route.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

// All requests whose gifts a chest that opens shows, or the panel for rewards. Add new ones.
constexpr std::string_view kGiving[] = {
    "AchievementReceive",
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
    "UserGetLuckyReward",
};

class GainsAreSeen final : public Expectation {
    void EachFrame() override {
        const UIManager& ui = UIManager::Instance();
        if (!GameFramework::IsLoginSuccess) { // during a restart, replies get lost
            std::erase_if(owed, [](const Gain& gain) { return !gain.hasArrived; });
            return;
        }
        const WindowBase* chest = ui.GetPopupWindow(EWindow::OpenBox);
        if (chest || ui.InFront() == EFront::Reward) owed.clear(); // both show all that was given
        if (chest) ownerOfUnopened = chest->Unseen().has_value() ? Player().userId : "";
        if (!ui.loadingShow()) // no answer is on its way to the game any more
            for (Gain& gain : owed) gain.hasArrived = true;
    }

    void AtRest() override {
        const UIManager& ui = UIManager::Instance();
        const WindowBase* top = ui.GetTop();
        const bool isBack = GameFramework::IsLoginSuccess && ui.InFront() == EFront::Page &&
                            !Windows::KindOf(top->WindowId()).isLane; // a Page in front is `top`
        if (!isBack) return;
        const std::vector<Gain> neverShown = std::exchange(owed, {});
        const std::string neverOpenedBy = std::exchange(ownerOfUnopened, {});
        for (const Gain& gain : neverShown)
            if (gain.player == Player().userId) Tell("what the player got was never shown: ", gain.route);
        if (neverOpenedBy == Player().userId) Tell("a chest was never opened");
    }

    void OnAnswered(const server::Route& route, EErrorCode status) {
        constexpr double kTrouble = 60; // seconds: after one lost answer, more may get lost
        const bool willArrive = GameFramework::IsLoginSuccess && // not during a restart
                                Clock::RealTime() - DirectTransport::lastTrouble > kTrouble;
        if (willArrive && status == EErrorCode::None && std::ranges::count(kGiving, route.key) > 0)
            owed.push_back({route.key, Player().userId});
    }

    struct Gain {
        std::string route, player;
        bool hasArrived = false; // in the game; a restart loses what hasn't
    };
    std::vector<Gain> owed;      // what hasn't been shown yet
    std::string ownerOfUnopened; // whose chest still hid something when last seen; or empty
    Connection answers =
        server::DirectServers::answered.Add(std::bind_front(&GainsAreSeen::OnAnswered, this));
};

EXPECTATION(GainsAreSeen)
