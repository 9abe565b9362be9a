// The popup in which a ball gets better. Other balls are fused into it: it uses them up, and gains
// experience for its next level. At its top level, materials raise it to the next class. Once enough is
// there, the window turns to a second side, with the ball's points and the button that pays for the step.
#include "common/records/AccountRecords.h"
#include "common/tables/GlobalConfigData.h"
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
#include "game/data/Offers.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/equipment/BallParts.h"
#include "game/equipment/EquipGuide.h"
#include "game/equipment/FodderView.h"
#include "game/equipment/MaterialOffer.h"
#include "game/ui/cells/BallPreviews.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/transition/Restart.h"
#include "game/ui/openings/ShopWindowData.h"

using namespace engine;

namespace game {

namespace {

// In the order in which they are shown. `gain` is what the next level or class adds.
constexpr struct {
    EquipAttribute type;
    int EquipAttributeInfo::* gain;
} kAttributes[] = {{EquipAttribute::Volume, &EquipAttributeInfo::curSizeAdd},
                   {EquipAttribute::Weight, &EquipAttributeInfo::curWeightAdd},
                   {EquipAttribute::Speed, &EquipAttributeInfo::curSpeedAdd},
                   {EquipAttribute::Trail, &EquipAttributeInfo::curTrailAdd}};
constexpr std::size_t kCount = std::size(kAttributes);

// For a player who lacks coins: opens the first package with nothing but coins that the shop has, or else
// says where coins come from.
void OfferCoins() {
    Shop().CheckPackageRemainDuration();
    for (const ShopPackage& package : Shop().shopPackageList) {
        const auto* row = FindRow<GiftData>(package.id);
        if (!row || row->packageType != EPackageType::CurrencyPackage || row->coin < 1 || row->cash != 0)
            continue;
        // Where no cash is sold, those who lack it are led to their gifts.
        if (!CanBeHad(CostType::CP) && Player().cash < row->cost) break;
        UIManager::Instance().ShowPopupWindow(EWindow::PackagePopup,
                                              ShowOption::Data(PackagePopupWindowData{package, false}));
        return;
    }
    UIManager::Instance().ShowLackCoinPopup();
}

}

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
    }

private:
    enum class Stage { Fuse, Upgrade, Top }; // a level comes next, or a class, or nothing
    struct Step {
        Stage stage = Stage::Top;
        BallStep now;  // what it takes, and what the ball has of that
        int after = 0; // what it will have, with the balls that the player has chosen to fuse
        bool IsReady() const { return stage != Stage::Top && after >= now.needs; }
    };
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
        if (!EquipGuide::IsAt(Guides::GUIDE_EQUIP_CHOOSE_FUSE)) return;
        GAHelper::TutorialLog("fte_38");
        EquipGuide::GoOn(Guides::GUIDE_EXP_BUTTON, expButton->Owner().rect);
    }
    void GuideOut() {
        if (EquipGuide::IsAt(Guides::GUIDE_EXIT_LEVELUP)) Guides::GuideRect(NeedDeep(Owner(), "close").rect);
    }

    // ---- what is shown

    void OnSyncData() {
        const EquipItem* mine = Equipment().GetEquipItem(ball.uuid);
        if (!mine) return Close();
        ball = *mine;
        EnterSetup();
    }
    void EnterSetup() { // everything, also the balls that can be fused
        fodder->Show(ball);
        RefreshView();
    }
    void RefreshView() {
        preview->SetData(ball);
        RefreshPanels();
    }
    void RefreshPanels() {
        RefreshExpPanel();
        RefreshPreviewPanel();
    }

    Step FindStep() const {
        const auto next = NextStep(ball);
        if (!next) return {};
        if (next->IsClass()) return {Stage::Upgrade, *next, next->has};
        return {Stage::Fuse, *next, next->has + fodder->Experience()};
    }

    void RefreshExpPanel() {
        const Step step = FindStep();
        ShowStage(step);
        ShowProgress(step);
        ShowButtons(step);
    }

    void ShowStage(const Step& step) {
        const bool isUpgrade = step.stage == Stage::Upgrade;
        titleTxt->SetKey(isUpgrade ? "upgrade" : "equip_levelup_title");
        captionTxt->SetKey(isUpgrade ? "attr_reset_upgrade_title" : "attr_reset_title");
        fodder->Owner().SetActive(step.stage == Stage::Fuse);
        offer->Owner().SetActive(isUpgrade);
        finished->SetActive(step.stage == Stage::Top);
        if (isUpgrade) offer->Show(step.now.materialId);
        expImg->SetSprite(isUpgrade ? GameResManager::GetMaterialSprite(step.now.materialId)
                                    : Assets::FindSprite("arrow"));
    }

    // One bar shows what the ball has, and the one behind it what it will have after fusing.
    void ShowProgress(const Step& step) {
        const auto slide = [&step](Slider& slider, int has) {
            constexpr float kSeconds = 0.5f;
            const bool isFull = has >= step.now.needs; // also at the top, where nothing is needed
            Tween::KillAll(slider);
            Tween::Slide(slider, isFull ? 1 : Clamp01(float(has) / float(step.now.needs)), kSeconds);
        };
        slide(*expSlider, step.now.has);
        slide(*previewSlider, step.after);
        const bool isTop = step.stage == Stage::Top;
        progressTxt->SetText(isTop ? LocalizeKey::maxProgress() : Concat(step.after, "/", step.now.needs));
        fullEffect->SetActive(step.IsReady());
        expFill->SetSprite(step.IsReady() || isTop ? "fill-green" : "fill-amber");
    }

    // `expButton` is on the first side. It fuses the chosen balls, or leads to the second side once they are
    // enough for the next level. There, `upgradeBtn` pays.
    void ShowButtons(const Step& step) {
        auto next = NextStep(ball);
        if (next) next->has = step.after;
        ShowStep(*upgradeBtn, next, [this] { OnClickLevelUp(); });
        if (step.stage == Stage::Fuse && !step.IsReady()) {
            expButton->Owner().SetActive(true);
            expButton->Sell({}, LocalizeKey::Get("equip_inject"), [this] { OnClickExpButton(); });
            for (const char* look : {"main-ready", "unpriced"}) ApplyStyle(expButton->Owner(), look);
        } else {
            ShowStep(*expButton, next, [this] { OnClickExpButton(); }, StepClick::Leads);
        }
        const bool gains = step.after > step.now.has;
        expButton->button->SetInteractable(step.stage == Stage::Upgrade || step.IsReady() || gains);
    }

    void RefreshPreviewPanel() {
        const auto* config = FindRow<EquipmentData>(ball.id);
        if (!config) return;
        const EquipAttributeInfo info = GetEquipAttributeInfo(ball);
        const auto points = GetPoints(ball);
        for (std::size_t i = 0; i < kCount; i++) {
            const auto& [type, gain] = kAttributes[i];
            values[i]->SetText(std::to_string(points[std::size_t(type)]));
            bonuses[i]->SetText(info.*gain > 0 ? Concat("+", info.*gain) : "");
            lights[i]->SetActive(type == ball.curAttr && ball.curAttrValue > 0);
        }
        coinAddView->SetActive(config->coinAdd > 0);
        coinAddTxt->SetText(GameUtil::GetBonusString(config->coinAdd));
        resetAttrBtn->Sell({.type = CostType::Cash, .num = ResetCost()}, LocalizeKey::Get("attr_reset"),
                           [this, price = ResetCost()] { ResetAttribute(price); });
    }
    // New players have the first reset free.
    static int ResetCost() { return Player().guideEquip ? 0 : Tables().GlobalConfig()->resetAttrCost; }

    void Turn(Side to, float seconds = 0.3f) {
        FadeSide(*fusePanel, to == Side::Fodder, seconds);
        FadeSide(*upgradePanel, to == Side::Points, seconds);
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
        if (step.stage == Stage::Upgrade && !step.IsReady())
            return UIManager::Instance().ShowTip(LocalizeKey::lackMaterial(), true);
        const bool usesUpValuable = step.stage == Stage::Fuse && fodder->HasValuable();
        if (!usesUpValuable) return GoOn();
        UIManager::Instance().Confirm(LocalizeKey::higherEquipFuse(), LocalizeKey::yes(), LocalizeKey::no(),
                                      Guarded(this, &EquipLevelupWindow::GoOn));
    }
    // Fuses the chosen balls. If they are enough for a level, that follows on the other side, where it is
    // paid.
    void GoOn() {
        const bool isGuided = EquipGuide::IsAt(Guides::GUIDE_EXP_BUTTON);
        if (!FindStep().IsReady()) {
            GAHelper::DesignEvent("click_transfer");
            LevelUpRequest();
            if (isGuided) EquipGuide::EndBall();
            return;
        }
        Turn(Side::Points);
        if (!isGuided) return;
        GAHelper::TutorialLog("fte_39");
        EquipGuide::GoOn(Guides::GUIDE_EQUIP_RESET_ATTR, resetAttrBtn->Owner().rect);
    }

    void OnClickLevelUp() {
        if (EquipGuide::IsAt(Guides::GUIDE_EQUIP_LEVELUP)) GAHelper::TutorialLog("fte_41");
        const Step step = FindStep();
        const bool isUpgrade = step.stage == Stage::Upgrade;
        if (step.stage == Stage::Top) return UIManager::Instance().ShowTip(LocalizeKey::equipMax(), true);
        if (!step.IsReady())
            return UIManager::Instance().ShowTip(
                isUpgrade ? LocalizeKey::lackMaterial() : LocalizeKey::selectBallToFuse(), true);
        GAHelper::DesignEvent(isUpgrade ? "click_upgrade" : "click_level_up");
        const bool canPay = Player().coin >= step.now.coins;
        if (isUpgrade && canPay)
            UpgradeRequest();
        else if (isUpgrade)
            UIManager::Instance().ShowLackCoinPopup();
        else if (canPay)
            LevelUpRequest();
        else
            OfferCoins();
    }

    void LevelUpRequest() {
        Request([uuid = ball.uuid, used = fodder->Chosen()](
                    auto reply) { return NetworkManager::EquipLevelUp(uuid, used, reply); },
                &EquipLevelupWindow::OnEquipLevelUp, {.answer = [this](EErrorCode code) {
                    EquipGuide::EndBall();
                    return AnswerRefusal(*this, code);
                }});
    }
    void OnEquipLevelUp(const std::optional<EquipItem>& levelUpItem) {
        fodder->Begin(); // some of the experience balls may be left
        SwitchToFusePanel();
        SignalMgr::Raise<EGameEvent::CoinChanged>(false);
        if (EquipGuide::IsAt(Guides::GUIDE_EQUIP_LEVELUP)) EquipGuide::GoOn(Guides::GUIDE_EXIT_LEVELUP);
        if (levelUpItem) levelUp = StartTask(*this, EquipLevelupAnimation(*levelUpItem));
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
        RefreshPanels();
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
                &EquipLevelupWindow::OnEquipUpgrade,
                {.answer = [this](EErrorCode code) { return AnswerRefusal(*this, code); }});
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
        Player().FinishTutorial(ETutorialType::EquipLevelup);
        RefreshPreviewPanel();
        SignalMgr::Raise<EGameEvent::CashChanged>(false);
        if (!EquipGuide::IsAt(Guides::GUIDE_EQUIP_RESET_ATTR)) return;
        NetworkManager::FinishTutorial(ETutorialType::EquipLevelup);
        EquipGuide::GoOn(Guides::GUIDE_EQUIP_LEVELUP, upgradeBtn->Owner().rect);
    }
    void OnMaxPreview() {
        UIManager::Instance().ShowBubblePopupWindow(*maxPreviewWindow);
        maxPreviewWindow->SetData(ball);
    }

    using Self = EquipLevelupWindow;
    Part<Image> background{this, "background"}, expImg{this, "expIcon"}, expFill{this, "expNow/fill"};
    Part<TopBar> topBar{this, "topbar"};
    Part<EquipPreviewView> preview{this, "preview"};
    Part<Text> titleTxt{this, "title"}, captionTxt{this, "caption"}, progressTxt{this, "progress"};
    Part<Slider> expSlider{this, "expNow"}, previewSlider{this, "expAfter"};
    Part<> fullEffect{this, "full"}, gainEffect{this, "gained"}, upgradeEffect{this, "upgradeEff"},
        fusePanel{this, "fusePanel"}, upgradePanel{this, "upgradePanel"}, finished{this, "finished"};
    Part<FodderView> fodder{this, "fodder"};
    Part<MaterialOffer> offer{this, "offer"};
    Part<UICostButton> expButton{this, "fuse"}, upgradeBtn{this, "levelUp"}, resetAttrBtn{this, "reset"};
    Part<Button> backBtn{this, "back", &Self::SwitchToFusePanel},
        maxPreviewBtn{this, "maxPreview", &Self::OnMaxPreview};
    Part<MaxPreviewBubbleWindow> maxPreviewWindow{this, "best"};
    Part<> coinAddView{this, "coins"};
    Part<Text> coinAddTxt{this, "coins/value"};
    // The points, in the order of kAttributes.
    Part<Text> values[kCount]{
        {this, "size/value"}, {this, "weight/value"}, {this, "speed/value"}, {this, "trail/value"}},
        bonuses[kCount]{
            {this, "size/offset"}, {this, "weight/offset"}, {this, "speed/offset"}, {this, "trail/offset"}};
    Part<> lights[kCount]{
        {this, "size/light"}, {this, "weight/light"}, {this, "speed/light"}, {this, "trail/light"}};

    EquipItem ball;     // as the server last told it
    TaskHandle levelUp; // its animation
    Connection synced;
};
REGISTER_WINDOW(EquipLevelup, EquipLevelupWindow, Popup, "Popup/EquipLevelup", "装备升级界面")

}
