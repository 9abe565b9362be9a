/*
 * Decides whether each entry of the race is locked, fills it with what can be won there, and opens
 * the window behind it. OnEnable settles the lock first and then calls OnLocalizationChanged,
 * which the derived kinds override; this happens for locked entries too. The kinds keep no copy of
 * the player's progress but read it afresh each time. A kind that overrides OnCreate must call the
 * base version, or it won't follow a change of language.
 */
#include "game/events/BowlingRaceItem.h"

#include "common/tables/LevelConfig.h"
#include "engine/canvas/Image.h"
#include "engine/tween/Tween.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/LocalizeKey.h"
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
    // Runs all of OnEnable, because the text of the lock is translated as well, and CheckLock is
    // what writes it.
    language = SignalMgr::Subscribe<EGameEvent::ChangeLanguage>(this, &BowlingRaceItem::OnEnable);
}

void BowlingRaceItem::OnEnable() {
    CheckLock();
    OnLocalizationChanged();
}

void BowlingRaceItem::CheckLock() {
    lockText->SetText(UserFeatureManager::Instance().HowToUnlock(features));
    bool first = false;
    // There are three outcomes. Locked: the lock and its text are seen. Open for the first time:
    // the content is seen with the lock still over it, fading. Open later: only the content.
    const bool isOpen = UserFeatureManager::Instance().TryToUnlock(features, &first);
    showAfterUnlock->SetActive(isOpen);
    lockedMask->SetActive(!isOpen);
    // A fade from an earlier call may still be running. It has to stop before alpha is set to 1,
    // or it would go on changing it.
    Tween::KillAll(*lockObj);
    lockObj->Owner().SetActive(!isOpen || first);
    lockObj->alpha = 1;
    lockObj->interactable = false;
    if (first) ShowOnFirst();
    GameLog::Log(showAfterUnlock->name, isOpen);
}

void BowlingRaceItem::ShowOnFirst() {
    constexpr float kSeconds = 1;
    Tween::Fade(*lockObj, 0, kSeconds).OnComplete(Guarded(this, [this] {
        // At alpha 0 the lock is merely invisible; it is switched off so that it no longer lies
        // over the entry.
        lockObj->Owner().SetActive(false);
    }));
}

// ---- the entries

// Matches in which both players put in as many coins as they like.
class BigwinItem final : public BowlingRaceItem {
public:
    BigwinItem() : BowlingRaceItem(Features::BigWin) {}

private:
    void OnPlay() { UIManager::Instance().ShowWindow(EWindow::BowlingRaceBigWin); }
    void OnTips() { UIManager::Instance().ShowBubblePopupWindow(*tipsContent); }
    void OnLocalizationChanged() override {
        // Read only when the entry appears or the language changes, so a pool that grows in
        // between isn't followed.
        text->SetText(GameUtil::FormatCurrency(Player().BigWinTotalReward));
    }

    Part<Button> play{this, "play", &BigwinItem::OnPlay}, tips{this, "tips", &BigwinItem::OnTips};
    Part<BubblePopupWindow> tipsContent{this, "tipsContent"};
    Part<Text> text{this, "pool"};
};
REGISTER_COMPONENT(BigwinItem)

// The cup: four matches in a row.
class TournamentItem final : public BowlingRaceItem {
public:
    TournamentItem() : BowlingRaceItem(Features::Torments) {}
    void OnCreate() override {
        BowlingRaceItem::OnCreate();
        // When the time is up the label just disappears; the other parts of the entry aren't
        // refreshed.
        freeIn->ended.Connect(this, [this] { freeIn->Owner().SetActive(false); });
    }

private:
    void OnPlay() { UIManager::Instance().ShowWindow(EWindow::Tournament); }
    void OnLocalizationChanged() override {
        constexpr int kFinal = 3; // counted from 0: it has the best prizes
        const auto& run = Cups().tournamentInfo;
        // Set only if there is a run, so the test of `cup` further down also guards the reading of
        // `run->enterFree`.
        const auto* cup = run ? FindRow<TournamentConfigData>(run->id) : nullptr;
        // ShowCupPrizes fills both views, and its result decides whether they are seen. Without a
        // cup it isn't called at all.
        rewards->SetActive(cup && ShowCupPrizes(*cup, kFinal, *tourReward1, *tourReward2));
        const double secondsUntilFree = Cups().GetTournamentFreeEnterTime();
        const bool isFirstDay = Player().loginDay == 1;
        // Less than a whole second isn't worth a countdown: 0.4 hides the label, while 90 shows it
        // if the other conditions hold.
        freeIn->Owner().SetActive(cup && !run->enterFree && isFirstDay && secondsUntilFree >= 1);
        freeIn->CountDown(Countdown(secondsUntilFree));
    }

    Part<Button> tourPlayBtn{this, "play", &TournamentItem::OnPlay};
    Part<> rewards{this, "rewards"};
    Part<UICommonItemView_S> tourReward1{this, "money"}, tourReward2{this, "equipment"};
    Part<CountdownLabel> freeIn{this, "freeTime"};
};
REGISTER_COMPONENT(TournamentItem)

// The single levels, and the next one of them.
class SignelLevelItem final : public BowlingRaceItem {
public:
    SignelLevelItem() : BowlingRaceItem(Features::SingleLevel) {}

private:
    void OnPlay() { UIManager::Instance().ShowWindow(EWindow::ChooseLevel); }
    void OnLocalizationChanged() override {
        int levels = 0;
        for (const SingleGameConfigData& chapter : Tables().GetAllData<SingleGameConfigData>())
            levels += chapter.levelNum;
        // currentLevel is the last one passed. With 20 levels in all, 18 gives 19, shown to the
        // player as 20; 19 gives 20, which no longer exists, so all are passed.
        const int next = Player().currentLevel + 1; // counts from 0
        const bool areAllPassed = next >= levels;
        levelInfoGo->SetActive(!areAllPassed);
        passLevelGo->SetActive(areAllPassed);
        // Beyond the last level there is neither a number nor a prize to look up.
        if (areAllPassed) return;
        curLevelTxt->SetText(Format(LocalizeKey::levelNum(), next + 1));
        const auto* prize = FindRow<SingleGameRewardData>(next);
        if (!prize) return;
        rewardImg->SetSprite(GameResManager::GetCurrencySprite(prize->rewardType));
        reward->SetText(GameUtil::FormatCurrency(prize->rewardNum));
    }

    Part<Button> playBtn{this, "play", &SignelLevelItem::OnPlay};
    // Exactly one of these is active after each refresh.
    Part<> levelInfoGo{this, "levelInfo"}, passLevelGo{this, "passed"};
    Part<Text> curLevelTxt{this, "level"}, reward{this, "reward"};
    Part<Image> rewardImg{this, "rewardIcon"};
};
REGISTER_COMPONENT(SignelLevelItem)

}
