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

bool CheckOffers() { return CheckShowSevenDayReward() || CheckGiftBag() || CheckDisplayPackage(true); }

bool CheckGiftBag() {
    GiftBagManager* bags = Module<GiftBagManager>::Instance();
    return bags && bags->CheckOpenGiftBag();
}

bool CheckShowSevenDayReward() {
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    const BonusWheelDataKeeper* bonus = Module<BonusWheelDataKeeper>::Instance();
    const bool hasVideo = MoPubAdManager::IsVideoAvailable() || !RewardVideo::AreThere();
    const bool isTime = user && (user->guideEquipPin || (!GuideManager::guiding() && hasVideo));
    if (LobbyState::sevenDaysShown || !bonus || !bonus->IsSevenDayRewardAvailable() || !isTime) return false;
    LobbyState::sevenDaysShown = true;
    return UIManager::Instance().ShowPopupWindow(
        EWindow::Bonus, ShowOption::Data(BonusWindowData{EBonusPage::SevenDayReward}));
}

bool CheckDisplayPackage(bool check) {
    constexpr int kEachDay = 3;
    UIManager& ui = UIManager::Instance();
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    ShopDataKeeper* shop = Module<ShopDataKeeper>::Instance();
    if (!user || !shop || ui.GetPopupWindow(EWindow::OpenBox)) return false; // a chest comes first
    if (check && Preferences::packageDayIndex != user->loginDay) {
        Preferences::packageDayIndex = user->loginDay;
        Preferences::packagePopupCount = 0;
    } else if (check && Preferences::packagePopupCount >= kEachDay) {
        return false;
    }
    const ShopPackage* package = shop->NextPackage();
    if (!package ||
        !ui.ShowPopupWindow(EWindow::PackagePopup, ShowOption::Data(PackagePopupWindowData{*package})))
        return false;
    if (check) Preferences::packagePopupCount = Preferences::packagePopupCount + 1;
    return true;
}

bool CheckLobbyDisplayQuest() {
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    if (!user || user->disableQuest()) return false;
    auto hasReached = [&](int eloScore) { return LobbyState::eloChanged && user->eloScore >= eloScore; };
    int funModes = (user->drunkPlay > 0) + (user->dominoPlay > 0) + (user->strikePlay > 0);
    const struct {
        int id;
        bool isDue, asksAboutElo;
    } quests[] = {
        {1, user->matchCount >= 2},   {2, user->matchCount >= 2},  {3, LobbyState::socialEntered},
        {4, hasReached(1500), true},  {5, funModes >= 2},          {7, user->equipLevelupCnt >= 2},
        {10, hasReached(1300), true}, {12, user->matchCount >= 3},
    };
    for (auto& quest : quests) {
        if (!quest.isDue || user->IsQuestAnswered(quest.id)) continue;
        if (quest.asksAboutElo) LobbyState::eloChanged = false;
        return UIManager::Instance().ShowPopupWindow(EWindow::Quest,
                                                     ShowOption::Data(QuestWindowData{quest.id, true}));
    }
    return false;
}

void OfferQuestion(int id) {
    if (UIManager::Instance().IsLaneInFront()) return;
    ShowLater([id] {
        const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
        if (!user || user->disableQuest() || user->IsQuestAnswered(id)) return;
        UIManager& ui = UIManager::Instance();
        if (ui.IsQuiet() || ui.InFront() == EFront::Guide) return;
        ui.OpenUnasked([id](UIManager& ui) {
            ui.ShowPopupWindow(EWindow::Quest, ShowOption::Data(QuestWindowData{id, false}));
        });
    });
}

}
