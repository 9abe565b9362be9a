#include "game/ui/actions/LobbyOffers.h"

#include "common/tables/GlobalConfigData.h"
#include "game/api/BonusRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/BonusWindowData.h"
#include "game/ui/openings/MainLobbyWindowData.h"

namespace game {

// ---- gifts and offers

bool CheckOffers() { return CheckShowSevenDayReward() || CheckGiftBag() || CheckDisplayPackage(true); }

bool CheckShowSevenDayReward() {
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    const BonusWheelDataKeeper* bonus = Module<BonusWheelDataKeeper>::Instance();
    if (lobbyState.sevenDaysShown || !user || !bonus || !bonus->IsSevenDayRewardAvailable()) return false;

    // It waits for the end of the tutorial, and for a video where there are any.
    const bool hasVideo = MoPubAdManager::IsVideoAvailable() || !RewardVideo::AreThere();
    const bool isTime = user->guideEquipPin || (!GuideManager::guiding() && hasVideo);
    if (!isTime) return false;

    lobbyState.sevenDaysShown = true; // if it can't open now, it waits
    return UIManager::Instance().ShowPopupWindow(
        EWindow::Bonus, ShowOption::Data(BonusWindowData{EBonusPage::SevenDayReward}));
}

bool CheckGiftBag() {
    GiftBagManager* bags = Module<GiftBagManager>::Instance();
    return bags && bags->CheckOpenGiftBag();
}

namespace {

// The saved count is that of one day: a new day begins with none.
void BeginPackageDay(int today) {
    if (Preferences::packageDayIndex == today) return;
    Preferences::packageDayIndex = today;
    Preferences::packagePopupCount = 0;
}

}

bool CheckDisplayPackage(bool isCounted) {
    constexpr int kMostADay = 3;
    UIManager& ui = UIManager::Instance();
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    ShopDataKeeper* shop = Module<ShopDataKeeper>::Instance();
    if (!user || !shop || ui.GetPopupWindow(EWindow::OpenBox)) return false; // a chest comes first
    if (isCounted) {
        BeginPackageDay(user->loginDay);
        if (Preferences::packagePopupCount >= kMostADay) return false;
    }

    const ShopPackage* package = shop->NextPackage();
    if (!package) return false;
    const ShowOption option = ShowOption::Data(PackagePopupWindowData{*package});
    if (!ui.ShowPopupWindow(EWindow::PackagePopup, option)) return false;
    if (isCounted) Preferences::packagePopupCount = Preferences::packagePopupCount + 1;
    return true;
}

// ---- the chest from the sky. These functions of a keeper are here as they open a window.

void BonusWheelDataKeeper::CheckSyncSkyFallPackage() {
    // The server gives one a day when it is asked, which is only for players who could open it.
    const bool canPay = Player().cash >= RowOf<GlobalConfigData>(0).skyfallCashCost;
    if (!canPay && !RewardVideo::AreThere()) return;
    if (GuideManager::guiding() || !UserFeatureManager::Instance().TryToUnlock(Features::SkyDropGift)) return;
    NetworkManager::RequestSkyFallPackageInfo(
        engine::Guarded(this, &BonusWheelDataKeeper::OnGetSkyFallPackageInfo));
}

void BonusWheelDataKeeper::OnGetSkyFallPackageInfo(EErrorCode code, const std::string& info) {
    if (code != EErrorCode::None)
        return GameLog::LogErrorFormat("Get sky fall package error {0}\n{1}", int(code), info);
    UIManager::Instance().OfferInLobby([keeper = engine::Handle(*this)](UIManager& ui) {
        if (keeper && keeper->HasSkyFallPackage()) ui.ShowPopupWindow(EWindow::SkyFallPackage);
    });
}

// ---- questions: the text "quest_of_game_quest_3" is question 3. They ask about 1 first matches, 2 throws,
// 3 friends, 4 opponents, 5 fun modes, 7 better balls, 10 the ladder, 12 the whole game.

static WindowBase* ShowQuestion(int id, bool isNextFollowing) {
    return UIManager::Instance().ShowPopupWindow(EWindow::Quest,
                                                 ShowOption::Data(QuestWindowData{id, isNextFollowing}));
}

bool CheckLobbyDisplayQuest() {
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    if (!user || user->disableQuest()) return false;
    const auto hasRisenTo = [user](int eloScore) {
        return lobbyState.eloChanged && user->eloScore >= eloScore;
    };
    const int funModes[] = {user->drunkPlay, user->dominoPlay, user->strikePlay}; // times played
    const auto funModesPlayed = std::ranges::count_if(funModes, [](int times) { return times > 0; });
    const struct {
        int id;
        bool isDue;
        bool isAboutElo = false;
    } questions[] = {
        {1, user->matchCount >= 2},   {2, user->matchCount >= 2},  {3, lobbyState.socialEntered},
        {4, hasRisenTo(1500), true},  {5, funModesPlayed >= 2},    {7, user->equipLevelupCnt >= 2},
        {10, hasRisenTo(1300), true}, {12, user->matchCount >= 3},
    };
    for (const auto& question : questions) {
        if (!question.isDue || user->IsQuestAnswered(question.id)) continue;
        if (question.isAboutElo) lobbyState.eloChanged = false; // one question for each rise
        return ShowQuestion(question.id, true);
    }
    return false;
}

void OfferQuestion(int id) {
    if (UIManager::Instance().IsLaneInFront()) return;
    QueueWindow([id] { // its turn may come much later: whether to ask is decided then
        const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
        if (!user || user->disableQuest() || user->IsQuestAnswered(id)) return;
        UIManager& ui = UIManager::Instance();
        if (ui.IsQuiet() || ui.InFront() == EFront::Guide) return;
        ui.OpenUnasked([id](UIManager&) { ShowQuestion(id, false); });
    });
}

}
