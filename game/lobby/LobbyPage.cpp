// The pages behind the lobby's tabs; the windows that they show belong to other files. The page to play on
// also opens what the player should see on arrival, one popup at a time.
#include "engine/base/Settings.h"
#include "game/api/ShopRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/lobby/SeasonResult.h"
#include "game/net/Session.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/framework/StackPage.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/BulletinWindowData.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

namespace {

class LobbyPage final : public StackPage {
public:
    LobbyPage() : StackPage(EWindow::MatchMode) {}

private:
    void OnEnterEnd(const std::any&) override {
        NetworkManager::GetShopInfo({});
        UIManager::Instance().OfferNext(WhileShown(&LobbyPage::ShowFirstThatIsDue));
    }

    // Each of these returns whether it has opened something. Then the rest waits until the next visit.
    bool ShowFirstThatIsDue(UIManager&) {
        return ShowBulletin() || GuideShopChest() || ShowSeasonResult() || ShowEloChange() ||
               CheckShowSevenDayReward() || CheckGiftBag() || ShowPackage() || AskForRating() ||
               CheckLobbyDisplayQuest();
    }

    bool ShowBulletin() {
        BonusWheelDataKeeper& keeper = Bonus();
        if (keeper.bulletinShowed || !keeper.gameBulletin || keeper.gameBulletin->content.empty())
            return false;
        keeper.bulletinShowed = true;
        return UIManager::Instance().ShowPopupWindow(
            EWindow::Bulletin,
            ShowOption::Data(BulletinWindowData{*keeper.gameBulletin, EBulletinType::Game}));
    }

    // A free chest flies into the shop (MainLobby), once for each player on a device.
    bool GuideShopChest() {
        const std::string key = PlayerMark() + "GuideChest";
        if (!Player().guideChest || Settings::GetInt(key, 0) != 0) return false;
        Settings::SetInt(key, 1);
        Settings::Save();
        SignalMgr::Raise<EGameEvent::GuideShopChest>();
        return true;
    }

    // After a match that has led to a higher league.
    bool ShowEloChange() {
        if (!Player().eloChanged) return false;
        Player().eloChanged = false;
        lobbyState.eloChanged = true; // a question may be about it
        UIManager& ui = UIManager::Instance();
        ui.ShowWindow(EWindow::LadderTournament);
        return ui.ShowPopupWindow(EWindow::EloChange);
    }

    bool ShowPackage() {
        if (!CheckDisplayPackage(true)) return false;
        SignalMgr::Raise<EGameEvent::DisplayPackagePopup>();
        return true;
    }

    bool AskForRating() {
        constexpr int kGoodScore = 1500; // who has it likes the game
        return Session::IsShared() && !Player().rated && Player().eloScore >= kGoodScore &&
               UIManager::Instance().ShowPopupWindow(EWindow::Rate);
    }
};

// The others only show their own windows.
template <EWindow shown> class PageWith : public StackPage {
public:
    PageWith() : StackPage(shown) {}
};
class ShopPage final : public PageWith<EWindow::Shop> {};
class EquipPage final : public PageWith<EWindow::Equip> {};
class RankPage final : public PageWith<EWindow::Rank> {};
class SocialPage final : public PageWith<EWindow::Social> {};

REGISTER_WINDOW(LobbyPage, LobbyPage, Page)
REGISTER_WINDOW(ShopPage, ShopPage, Page)
REGISTER_WINDOW(EquipPage, EquipPage, Page)
REGISTER_WINDOW(RankPage, RankPage, Page)
REGISTER_WINDOW(SocialPage, SocialPage, Page)

}

}
