// The part of UIManager that shows rewards and offers them.
#include "common/tables/RewardTables.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/cells/RewardPanel.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/BonusWindowData.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

void UIManager::ShowReward(const std::vector<RewardItem>& list, std::function<void()> done) {
    if (IsLaneInFront()) return ShowUnseen([=] { Instance().ShowReward(list, done); });
    rewards->ShowReward(list, std::move(done));
}
void UIManager::ShowReward(const RewardItem& ball, RectTransform& target) {
    if (ball.type != ERewardItemType::Equip) return ShowReward(ball); // coins, for one at its top level
    rewards->ShowBall(ball, target);
}
void UIManager::ShowRewards(const std::vector<RewardItem>& list, RectTransform* target) {
    if (IsLaneInFront()) return ShowUnseen([=] { Instance().ShowRewards(list); });
    rewards->ShowRewards(list, target);
}
void UIManager::ShowUpgradeEquip(const EquipItem& equipItem) {
    if (IsLaneInFront()) return ShowUnseen([=] { Instance().ShowUpgradeEquip(equipItem); });
    rewards->ShowUpgradeEquip(equipItem);
}
void UIManager::SetRewardLeaveCall(std::function<void()> leaveCall) {
    rewards->leaveCall = std::move(leaveCall);
}

namespace {
const SevenDayInfo* SevenDays() {
    auto keeper = Module<BonusWheelDataKeeper>::Instance();
    return keeper && keeper->bonusInfo ? &keeper->bonusInfo->sevenDayInfo : nullptr;
}
}

void UIManager::ShowSevenDayGuideBall() {
    const SevenDayInfo* days = SevenDays();
    bool isThere = days && days->sevenRewardIds.size() > 6;
    auto* last = isThere ? FindRow<SevenRewardData>(days->sevenRewardIds[6]) : nullptr;
    if (last && last->rewardType == EItemType::Equip)
        rewards->ShowSevenDayGuideBall(last->numOrId);
    else
        SignalMgr::Raise<EGameEvent::OnTutorialSevenDayAnimFinish>();
}

void UIManager::ShowBoxReward(const std::vector<BoxItem>& list, std::function<void()> done) {
    boxes.insert(boxes.end(), list.begin(), list.end());
    if (done) afterBoxes.push_back(std::move(done));
    if (!GetPopupWindow(EWindow::OpenBox)) OpenNextBox();
}

void UIManager::OpenNextBox() {
    if (!boxes.empty() && IsLaneInFront()) return ShowUnseen([] { Instance().OpenNextBox(); });
    while (!boxes.empty()) {
        BoxItem box = std::move(boxes.front());
        boxes.pop_front();
        auto* row = FindRow<BoxData>(box.id);
        if (!row) continue;
        ShowPopupWindow(EWindow::OpenBox,
                        ShowOption::Data(OpenBoxWindowData{std::move(box.items), nullptr, row}));
        return;
    }
    for (auto& done : std::exchange(afterBoxes, {})) done();
}

// ---- offers

bool UIManager::CheckOffers() {
    if (CheckShowSevenDayReward() || CheckGiftBag()) return true;
    return CheckDisplayPackage(true);
}

bool UIManager::CheckGiftBag() {
    GiftBagManager* bags = Module<GiftBagManager>::Instance();
    return bags && bags->CheckOpenGiftBag();
}

bool UIManager::CheckShowSevenDayReward() {
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    const SevenDayInfo* days = SevenDays();
    const bool hasVideo = MoPubAdManager::IsVideoAvailable() || !RewardVideo::AreThere();
    const bool isTime = user && (user->guideEquipPin || (!GuideManager::guiding() && hasVideo));
    if (sevenDaysShown || !days || !days->canReward || !isTime) return false;
    sevenDaysShown = true;
    return ShowPopupWindow(EWindow::Bonus, ShowOption::Data(BonusWindowData{EBonusPage::SevenDayReward}));
}

bool UIManager::CheckDisplayPackage(bool check) {
    constexpr int kEachDay = 3;
    const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
    ShopDataKeeper* shop = Module<ShopDataKeeper>::Instance();
    if (!user || !shop || GetPopupWindow(EWindow::OpenBox)) return false; // a chest comes first
    if (check && Preferences::packageDayIndex != user->loginDay) {
        Preferences::packageDayIndex = user->loginDay;
        Preferences::packagePopupCount = 0;
    } else if (check && Preferences::packagePopupCount >= kEachDay) {
        return false;
    }
    const ShopPackage* package = shop->NextPackage();
    if (!package ||
        !ShowPopupWindow(EWindow::PackagePopup, ShowOption::Data(PackagePopupWindowData{*package})))
        return false;
    if (check) Preferences::packagePopupCount = Preferences::packagePopupCount + 1;
    return true;
}

bool UIManager::CheckLobbyDisplayQuest() {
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
        return ShowPopupWindow(EWindow::Quest, ShowOption::Data(QuestWindowData{quest.id, true}));
    }
    return false;
}

void UIManager::OfferQuestion(int id) {
    const auto ask = [id](UIManager& ui) {
        ui.ShowPopupWindow(EWindow::Quest, ShowOption::Data(QuestWindowData{id, false}));
    };
    ShowBoxReward({}, [this, id, ask] {
        const UserInfoKeeper* user = Module<UserInfoKeeper>::Instance();
        if (!user || user->disableQuest() || user->IsQuestAnswered(id)) return;
        if (!IsQuiet() && !IsLaneInFront() && InFront() != EFront::Guide) OpenUnasked(ask);
    });
}

}
