#include "game/events/BowlingRaceItem.h"

#include "common/tables/LevelConfig.h"
#include "engine/canvas/Image.h"
#include "engine/tween/Tween.h"
#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/TextLabel.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/ui/cells/CupPrizes.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"

using namespace engine;

namespace game {

void BowlingRaceItem::OnCreate() {
    language = SignalMgr::Subscribe<EGameEvent::ChangeLanguage>(this, &BowlingRaceItem::OnEnable);
}

void BowlingRaceItem::OnEnable() {
    CheckLock();
    OnLocalizationChanged();
}

bool BowlingRaceItem::CheckLock() {
    UserFeatureManager& manager = UserFeatureManager::Instance();
    lockText->SetText(manager.HowToUnlock(features));
    bool first = false;
    const bool isOpen = manager.TryToUnlock(features, &first);
    showAfterUnlock->SetActive(isOpen);
    lockedMask->SetActive(!isOpen);
    Tween::KillAll(*lockObj);
    lockObj->Owner().SetActive(!isOpen || first);
    lockObj->alpha = 1;
    lockObj->interactable = false;
    if (first) ShowOnFirst();
    GameLog::Log(showAfterUnlock->name, isOpen);
    return isOpen;
}

void BowlingRaceItem::ShowOnFirst() {
    Tween::Fade(*lockObj, 0, 1).OnComplete(Guarded(this, [this] { lockObj->Owner().SetActive(false); }));
}

// ---- the ways to compete

class BigwinItem final : public BowlingRaceItem {
public:
    BigwinItem() : BowlingRaceItem(Features::BigWin) {}

private:
    void OnPlay() { UIManager::Instance().ShowWindow(EWindow::BowlingRaceBigWin); }
    void OnTips() { UIManager::Instance().ShowBubblePopupWindow(*tipsContent); }
    void OnLocalizationChanged() override {
        text->SetText(GameUtil::FormatCurrency(Module<UserInfoKeeper>::Instance()->BigWinTotalReward));
    }

    Part<Button> play{this, "play", &BigwinItem::OnPlay}, tips{this, "tips", &BigwinItem::OnTips};
    Part<BubblePopupWindow> tipsContent{this, "tipsContent"};
    Part<Text> text{this, "pool"};
};
REGISTER_COMPONENT(BigwinItem)

class TournamentItem final : public BowlingRaceItem {
public:
    TournamentItem() : BowlingRaceItem(Features::Torments) {}
    void OnCreate() override {
        BowlingRaceItem::OnCreate();
        freeIn->ended.Connect(this, [this] { freeIn->Owner().SetActive(false); });
    }

private:
    void OnPlay() { UIManager::Instance().ShowWindow(EWindow::Tournament); }
    void OnLocalizationChanged() override {
        constexpr int kLast = 3;
        const TournamentDataKeeper& keeper = *Module<TournamentDataKeeper>::Instance();
        const auto* cup =
            keeper.tournamentInfo ? FindRow<TournamentConfigData>(keeper.tournamentInfo->id) : nullptr;
        rewards->SetActive(cup && ShowCupPrizes(*cup, kLast, *tourReward1, *tourReward2));
        const double wait = keeper.GetTournamentFreeEnterTime();
        const bool isFirstDay = Module<UserInfoKeeper>::Instance()->loginDay == 1;
        freeIn->Owner().SetActive(cup && !keeper.tournamentInfo->enterFree && isFirstDay && wait >= 1);
        freeIn->CountDown(Countdown(wait));
    }

    Part<Button> tourPlayBtn{this, "play", &TournamentItem::OnPlay};
    Part<> rewards{this, "rewards"};
    Part<UICommonItemView_S> tourReward1{this, "money"}, tourReward2{this, "equipment"};
    Part<CountdownLabel> freeIn{this, "freeTime"};
};
REGISTER_COMPONENT(TournamentItem)

class SignelLevelItem final : public BowlingRaceItem {
public:
    SignelLevelItem() : BowlingRaceItem(Features::SingleLevel) {}

private:
    void OnPlay() { UIManager::Instance().ShowWindow(EWindow::ChooseLevel); }
    void OnLocalizationChanged() override {
        int levels = 0;
        for (const SingleGameConfigData& chapter :
             Module<GameDataHub>::Instance()->GetAllData<SingleGameConfigData>())
            levels += chapter.levelNum;
        const int next = Module<UserInfoKeeper>::Instance()->currentLevel + 1;
        levelInfoGo->SetActive(next < levels);
        passLevelGo->SetActive(next >= levels);
        if (next < levels) curLevelTxt->SetText(Format(LocalizeKey::levelNum(), next + 1));
        if (const auto* row = next < levels ? FindRow<SingleGameRewardData>(next) : nullptr) {
            rewardImg->SetSprite(GameResManager::GetCurrencySprite(row->rewardType));
            reward->SetText(GameUtil::FormatCurrency(row->rewardNum));
        }
    }

    Part<Button> playBtn{this, "play", &SignelLevelItem::OnPlay};
    Part<> levelInfoGo{this, "levelInfo"}, passLevelGo{this, "passed"};
    Part<Text> curLevelTxt{this, "level"}, reward{this, "reward"};
    Part<Image> rewardImg{this, "rewardIcon"};
};
REGISTER_COMPONENT(SignelLevelItem)

}
