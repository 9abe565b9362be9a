#include "game/ui/actions/LobbyOffers.h"

#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/data/managers/MoPubAdManager.h"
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

    lobbyState.sevenDaysShown = true; // even if it doesn't open now: then it waits, and comes by itself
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

// ---- questions: the text "quest_of_game_quest_3" is question 3. 1 and 2 are about first matches and throws,
// 3 about friends, 4 and 10 opponents and ladder, 5 fun modes, 7 better balls, 12 the game as a whole.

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
