// The popup in which a ball gets better. Other balls are fused into it: it uses them up, and gains
// experience for its next level. At its top level, materials raise it to the next class. Once enough is
// there, the window turns to a second side (BallPointsView), with the button that pays for the step.
#include "common/records/AccountRecords.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/api/AccountRoutes.h"
#include "game/api/EquipmentRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/signal/Money.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/equipment/BallParts.h"
#include "game/equipment/BallPointsView.h"
#include "game/equipment/EquipGuide.h"
#include "game/equipment/FodderView.h"
#include "game/equipment/MaterialOffer.h"
#include "game/ui/cells/BallPreviews.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/transition/Restart.h"

using namespace engine;

namespace game {

class EquipLevelupWindow final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Equip;
    static EquipItem Sample() {
        constexpr int kComet = 11;
        return *Equipment().GetBall(kComet);
    }

    void OnCreate() override {
        fodder->changed.Connect(this, &EquipLevelupWindow::RefreshExpPanel);
        fodder->changed.Connect(this, &EquipLevelupWindow::GuideToFusing);
        offer->bought().Connect(this, &EquipLevelupWindow::RefreshView);
        points->backBtn->clicked.Connect(this, &EquipLevelupWindow::SwitchToFusePanel);
        points->resetAsked.Connect(this, &EquipLevelupWindow::ResetAttribute);
    }

private:
    using Step = std::optional<BallStep>; // nothing for a ball that can't get any better
    enum class Side { Fodder, Points };
    using Guides = GuideManager;

    void OnEnterBegin(const std::any& data) override {
        if (const auto* item = OpenedWith<EquipItem>(data)) ball = *item;
        background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
        topBar->SetupPlayerInfo();
        topBar->UpdateMailDot();
        offer->Begin();
        fodder->Begin();
        for (Part<>* effect : {&gainEffect, &upgradeEffect}) (*effect)->SetActive(false);
        Turn(Side::Fodder, 0);
        EnterSetup();
        synced = SignalMgr::Subscribe<EGameEvent::OnSyncData>(this, &EquipLevelupWindow::OnSyncData);
    }
    void OnEnterEnd(const std::any&) override {
        if (!EquipGuide::IsAt(Guides::GUIDE_EQUIP_CHOOSE_FUSE)) return;
        if (RectTransform* first = fodder->First()) return Guides::GuideRect(first);
        GameLog::LogError("No equipments to fuse, abort toturial");
        EquipGuide::EndBall();
    }
    void OnLeaveBegin() override {
        if (Guides::guidingEquip) GAHelper::TutorialLog("fte_42");
        EquipGuide::LeaveBall();
        synced.Reset();
        levelUp.Stop();
        SignalMgr::Raise<EGameEvent::EquipmentUpdate>();
    }

    // ---- the older guide leads through this window (EquipGuide)

    void GuideToFusing() {
        EquipGuide::Advance(Guides::GUIDE_EQUIP_CHOOSE_FUSE, Guides::GUIDE_EXP_BUTTON, "fte_38",
                            expButton->Owner().rect);
    }
    void GuideOut() {
        if (EquipGuide::IsAt(Guides::GUIDE_EXIT_LEVELUP)) Guides::GuideRect(NeedDeep(Owner(), "close").rect);
    }

    // ---- what is shown

    void OnSyncData() { // during the animation of a new level, it only shows that a little early
        const EquipItem* mine = Equipment().GetEquipItem(ball.uuid);
        if (!mine) return Close();
        ball = *mine;
        EnterSetup();
    }
    void EnterSetup() { // everything, also the balls that can be fused
        fodder->Show(ball);
        RefreshView();
    }
    void RefreshView() { // the ball, and both sides
        preview->SetData(ball);
        RefreshSides();
    }
    void RefreshSides() {
        RefreshExpPanel();
        RefreshPreviewPanel();
    }
    void RefreshPreviewPanel() { points->Show(ball); }

    // What comes next, as if the balls that the player has chosen were fused already.
    Step FindStep() const {
        Step step = NextStep(ball);
        if (step && !step->IsClass()) step->has += fodder->Experience();
        return step;
    }

    void RefreshExpPanel() { // what the next step takes
        const Step step = FindStep();
        ShowKind(step);
        ShowProgress(step);
        ShowButtons(step);
    }

    void ShowKind(const Step& step) {
        const bool isClass = step && step->IsClass();
        titleTxt->SetKey(isClass ? "upgrade" : "equip_levelup_title");
        points->caption->SetKey(isClass ? "attr_reset_upgrade_title" : "attr_reset_title");
        fodder->Owner().SetActive(step && !isClass);
        offer->Owner().SetActive(isClass);
        finished->SetActive(!step);
        if (isClass) offer->Show(step->materialId);
        expImg->SetSprite(isClass ? GameResManager::GetMaterialSprite(step->materialId)
                                  : Assets::FindSprite("arrow"));
    }

    // One bar shows what the ball has, and the one behind it what it will have after fusing.
    void ShowProgress(const Step& step) {
        const auto slide = [](Slider& slider, const Step& to) {
            constexpr float kSeconds = 0.5f;
            const bool isFull = !to || to->IsReady();
            Tween::KillAll(slider);
            Tween::Slide(slider, isFull ? 1 : Clamp01(float(to->has) / float(to->needs)), kSeconds);
        };
        slide(*expSlider, NextStep(ball));
        slide(*previewSlider, step);
        const std::string progress = step ? Concat(step->has, "/", step->needs) : LocalizeKey::maxProgress();
        progressTxt->SetText(progress);
        fullEffect->SetActive(step && step->IsReady());
        expFill->SetSprite(!step || step->IsReady() ? "fill-green" : "fill-amber");
    }

    // `expButton` is on the first side. It fuses the chosen balls, or leads to the second side once they are
    // enough for the next level. There, `upgradeBtn` pays.
    void ShowButtons(const Step& step) {
        ShowStep(*points->upgradeBtn, step, [this] { OnClickLevelUp(); });
        const bool lacksExperience = step && !step->IsClass() && !step->IsReady();
        if (lacksExperience) {
            expButton->Owner().SetActive(true);
            expButton->Sell({}, LocalizeKey::Get("equip_inject"), [this] { OnClickExpButton(); });
            for (const char* look : {"main-ready", "unpriced"}) ApplyStyle(expButton->Owner(), look);
        } else {
            ShowStep(*expButton, step, [this] { OnClickExpButton(); }, StepClick::Leads);
        }
        expButton->button->SetInteractable(!lacksExperience || fodder->Experience() > 0);
    }

    void Turn(Side to, float seconds = 0.3f) {
        FadeSide(*fusePanel, to == Side::Fodder, seconds);
        FadeSide(points->Owner(), to == Side::Points, seconds);
    }
    static void FadeSide(Object& side, bool isIn, float seconds) {
        CanvasGroup& group = CanvasGroup::Of(side);
        Tween::KillAll(group);
        side.SetActive(isIn || seconds > 0); // while it fades out, it is still there
        group.blocksTouches = isIn;
        if (seconds > 0)
            Tween::Fade(group, isIn ? 1 : 0, seconds).OnComplete([faded = Handle(side), isIn] {
                if (faded) faded->SetActive(isIn);
            });
        else
            group.alpha = isIn ? 1 : 0;
    }
    void SwitchToFusePanel() { Turn(Side::Fodder); }

    // ---- experience and levels

    void OnClickExpButton() {
        const Step step = FindStep();
        if (!step) return; // the button is hidden then
        if (step->IsClass() && !step->IsReady()) return TellLack(*step);
        const bool usesUpValuable = !step->IsClass() && fodder->HasValuable();
        if (!usesUpValuable) return GoOn();
        UIManager::Instance().Confirm(LocalizeKey::higherEquipFuse(), LocalizeKey::yes(), LocalizeKey::no(),
                                      Guarded(this, &EquipLevelupWindow::GoOn));
    }
    // Fuses the chosen balls. If they are enough for a level, that follows on the other side, where it is
    // paid.
    void GoOn() {
        const Step step = FindStep();
        if (!step || !step->IsReady()) {
            GAHelper::DesignEvent("click_transfer");
            LevelUpRequest();
            if (EquipGuide::IsAt(Guides::GUIDE_EXP_BUTTON)) EquipGuide::EndBall();
            return;
        }
        Turn(Side::Points);
        EquipGuide::Advance(Guides::GUIDE_EXP_BUTTON, Guides::GUIDE_EQUIP_RESET_ATTR, "fte_39",
                            points->resetAttrBtn->Owner().rect);
    }
    static void TellLack(const BallStep& step) { // for a step that isn't ready
        std::string lack = LocalizeKey::selectBallToFuse();
        if (step.IsClass()) lack = LocalizeKey::lackMaterial();
        UIManager::Instance().ShowTip(lack, true);
    }

    void OnClickLevelUp() {
        if (EquipGuide::IsAt(Guides::GUIDE_EQUIP_LEVELUP)) GAHelper::TutorialLog("fte_41");
        const Step step = FindStep();
        if (!step) return UIManager::Instance().ShowTip(LocalizeKey::equipMax(), true);
        if (!step->IsReady()) return TellLack(*step);
        const bool isClass = step->IsClass();
        GAHelper::DesignEvent(isClass ? "click_upgrade" : "click_level_up");
        const bool canPay = Player().coin >= step->coins;
        if (!canPay && isClass) return UIManager::Instance().ShowLackCoinPopup();
        if (!canPay) return OfferCoins();
        if (isClass) return UpgradeRequest();
        LevelUpRequest();
    }

    void LevelUpRequest() {
        Request([uuid = ball.uuid, used = fodder->Chosen()](
                    auto reply) { return NetworkManager::EquipLevelUp(uuid, used, reply); },
                &EquipLevelupWindow::OnEquipLevelUp, SyncIfRefused(*this, &EquipGuide::EndBall));
    }
    void OnEquipLevelUp(const std::optional<EquipItem>& levelUpItem) {
        fodder->Begin(); // some of the experience balls may be left
        SwitchToFusePanel();
        SignalMgr::Raise<EGameEvent::CoinChanged>(false);
        if (EquipGuide::IsAt(Guides::GUIDE_EQUIP_LEVELUP)) EquipGuide::GoOn(Guides::GUIDE_EXIT_LEVELUP);
        if (levelUpItem) // the server always tells it
            levelUp = StartTask(*this, EquipLevelupAnimation(*levelUpItem));
        Bonus().CheckSyncSkyFallPackage();
    }

    Task EquipLevelupAnimation(EquipItem better) {
        constexpr double kBurstSeconds = 0.85, kBarsSeconds = 0.5, kStarsSeconds = 0.25;
        const bool rises = better.level > ball.level;
        ShowGain();
        ball = better;
        if (!rises) {
            EnterSetup();
            co_return GuideOut();
        }
        const auto still = StandStill(); // no touches until the animation is over
        upgradeEffect->SetActive(true);
        co_await Seconds(kBurstSeconds);
        fodder->Show(ball);
        RefreshSides();
        co_await Seconds(kBarsSeconds);
        preview->ShowLevelStarAnim(ball.level);
        upgradeEffect->SetActive(false);
        co_await Seconds(kStarsSeconds);
        preview->SetData(ball);
        GuideOut();
    }
    void ShowGain() {
        Restart(*gainEffect);
        AudioManager::Instance().PlayEffect(AudioEnum::equipLvlup);
    }

    // ---- the next class

    void UpgradeRequest() {
        Request([uuid = ball.uuid](auto reply) { return NetworkManager::EquipUpgrade(uuid, reply); },
                &EquipLevelupWindow::OnEquipUpgrade, SyncIfRefused(*this));
    }
    void OnEquipUpgrade(const std::optional<EquipItem>& upgraded) {
        if (!upgraded) return;
        ball = *upgraded;
        SwitchToFusePanel();
        UIManager::Instance().ShowUpgradeEquip(ball);
        ShowGain();
        EnterSetup();
        RaiseMoneyChanged();
        SignalMgr::Raise<EGameEvent::OnGetNewEquipment>();
    }

    // ---- the bonus: the next level or class adds points to one attribute, and a reset draws another one

    void ResetAttribute(int price) {
        if (Guides::guidingEquip) GAHelper::TutorialLog("fte_40");
        if (Player().cash < price) {
            EquipGuide::EndBall();
            return UIManager::Instance().ShowLackCashPopup();
        }
        Request([uuid = ball.uuid](auto reply) { return NetworkManager::ResetEquipAttribute(uuid, reply); },
                &EquipLevelupWindow::ResetAttrResponse, {.answer = [](EErrorCode) {
                    EquipGuide::EndBall();
                    return false;
                }});
    }
    void ResetAttrResponse() {
        if (const auto* mine = Equipment().GetEquipItem(ball.uuid)) ball = *mine;
        Player().FinishTutorial(ETutorialType::EquipLevelup); // the server does so by itself
        RefreshPreviewPanel();
        SignalMgr::Raise<EGameEvent::CashChanged>(false);
        if (!EquipGuide::IsAt(Guides::GUIDE_EQUIP_RESET_ATTR)) return;
        NetworkManager::FinishTutorial(ETutorialType::EquipLevelup);
        EquipGuide::GoOn(Guides::GUIDE_EQUIP_LEVELUP, points->upgradeBtn->Owner().rect);
    }

    Part<Image> background{this, "background"}, expImg{this, "expIcon"}, expFill{this, "expNow/fill"};
    Part<TopBar> topBar{this, "topbar"};
    Part<EquipPreviewView> preview{this, "preview"};
    Part<Text> titleTxt{this, "title"}, progressTxt{this, "progress"};
    Part<Slider> expSlider{this, "expNow"}, previewSlider{this, "expAfter"};
    Part<> fullEffect{this, "full"}, gainEffect{this, "gained"}, upgradeEffect{this, "upgradeEff"},
        fusePanel{this, "fusePanel"}, finished{this, "finished"};
    Part<FodderView> fodder{this, "fodder"};
    Part<MaterialOffer> offer{this, "offer"};
    Part<UICostButton> expButton{this, "fuse"};
    Part<BallPointsView> points{this, "upgradePanel"};

    EquipItem ball;     // as the server last told it
    TaskHandle levelUp; // its animation
    Connection synced;
};
REGISTER_WINDOW(EquipLevelup, EquipLevelupWindow, Popup, "Popup/EquipLevelup", "装备升级界面")

}
