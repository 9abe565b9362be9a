// A ball gains experience from other balls that it uses up, and rises to the next class with materials. On a
// second side are its points, and the button that pays for the step.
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

constexpr EquipAttribute kAttributes[] = {EquipAttribute::Volume, EquipAttribute::Weight,
                                          EquipAttribute::Speed, EquipAttribute::Trail};
constexpr std::size_t kCount = std::size(kAttributes);

const GlobalConfigData& Global() { return *Module<GameDataHub>::Instance()->GlobalConfig(); }

void OfferCoins() {
    auto& shop = *Module<ShopDataKeeper>::Instance();
    shop.CheckPackageRemainDuration();
    for (const ShopPackage& package : shop.shopPackageList) {
        const auto* row = FindRow<GiftData>(package.id);
        if (!row || row->packageType != EPackageType::CurrencyPackage || row->coin < 1 || row->cash != 0)
            continue;
        // Where no cash is sold, those who lack it are led to their gifts.
        if (!CanBeHad(CostType::CP) && Module<UserInfoKeeper>::Instance()->cash < row->cost) break;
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
        return *Module<EquipDataKeeper>::Instance()->GetBall(kComet);
    }

    void OnCreate() override {
        fodder->changed.Connect(this, &EquipLevelupWindow::RefreshExpPanel);
        fodder->changed.Connect(this, &EquipLevelupWindow::GuideToFusing);
        offer->bought().Connect(this, &EquipLevelupWindow::RefreshView);
    }

private:
    enum class Stage { Fuse, Upgrade, Top };
    // What the next one takes.
    struct Step {
        Stage stage = Stage::Top;
        int has = 0, after = 0, needs = 0; // now, and with what was chosen
        int coins = 0;
        bool IsReady() const { return stage != Stage::Top && after >= needs; }
    };

    void OnEnterBegin(const std::any& data) override {
        if (const auto* item = OpenedWith<EquipItem>(data)) ball = *item;
        background->SetSprite(Module<GameResManager>::Instance()->BackgroundTexture());
        topBar->SetupPlayerInfo();
        topBar->UpdateMailDot();
        offer->Begin();
        fodder->Begin();
        for (Part<>* effect : {&gainEffect, &upgradeEffect}) (*effect)->SetActive(false);
        Turn(false, 0);
        EnterSetup();
        synced = SignalMgr::Subscribe<EGameEvent::OnSyncData>(this, &EquipLevelupWindow::OnSyncData);
    }
    void OnEnterEnd(const std::any&) override {
        if (!EquipGuide::IsAt(Guides::GUIDE_EQUIP_CHOOSE_FUSE)) return;
        if (RectTransform* first = fodder->First()) return Guides::GuideRect(first);
        GameLog::LogError("No equipments to fuse, abort toturial");
        EquipGuide::End();
    }
    void OnLeaveBegin() override {
        if (Guides::guidingEquip) GAHelper::TutorialLog("fte_42");
        EquipGuide::End(false);
        synced.Reset();
        levelUp.Stop();
        SignalMgr::Raise<EGameEvent::EquipmentUpdate>();
    }
    using Guides = GuideManager;
    void GuideToFusing() {
        if (!EquipGuide::IsAt(Guides::GUIDE_EQUIP_CHOOSE_FUSE)) return;
        GAHelper::TutorialLog("fte_38");
        EquipGuide::GoOn(Guides::GUIDE_EXP_BUTTON, expButton->Owner().rect);
    }
    void GuideOut() {
        if (EquipGuide::IsAt(Guides::GUIDE_EXIT_LEVELUP)) Guides::GuideRect(Owner().FindDeep("close")->rect);
    }
    void OnSyncData() {
        const EquipItem* mine = Module<EquipDataKeeper>::Instance()->GetEquipItem(ball.uuid);
        if (!mine) return Close();
        ball = *mine;
        EnterSetup();
    }

    // ---- what is shown

    void EnterSetup() {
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

    const EquipmentUpgradeData* UpgradeRow() const {
        return Module<GameDataHub>::Instance()->GetEquipUpgradeData(EquipQuality(ball.quality));
    }
    Step NextStep() const {
        const auto next = game::NextStep(ball);
        if (!next) return {};
        if (next->IsClass()) return {Stage::Upgrade, next->has, next->has, next->needs, next->coins};
        const int after = next->has + fodder->Experience();
        return {Stage::Fuse, next->has, after, next->needs, after < next->needs ? 0 : next->coins};
    }

    void RefreshExpPanel() {
        const Step step = NextStep();
        const bool isUpgrade = step.stage == Stage::Upgrade, isTop = step.stage == Stage::Top;
        const bool isReady = step.IsReady(), gains = step.after > step.has;
        titleTxt->SetKey(isUpgrade ? "upgrade" : "equip_levelup_title");
        captionTxt->SetKey(isUpgrade ? "attr_reset_upgrade_title" : "attr_reset_title");
        fodder->Owner().SetActive(step.stage == Stage::Fuse);
        offer->Owner().SetActive(isUpgrade);
        finished->SetActive(isTop);
        if (isUpgrade) offer->Show(UpgradeRow()->materialId);
        expImg->SetSprite(isUpgrade ? GameResManager::GetMaterialSprite(UpgradeRow()->materialId)
                                    : Assets::FindSprite("arrow"));

        constexpr float kSeconds = 0.5f;
        const auto share = [&](int has) {
            return has >= step.needs ? 1 : Clamp01(float(has) / float(step.needs));
        };
        for (auto [slider, has] : {std::pair(expSlider.Get(), step.has), {previewSlider.Get(), step.after}}) {
            Tween::KillAll(*slider);
            Tween::Slide(*slider, share(has), kSeconds);
        }
        progressTxt->SetText(isTop ? LocalizeKey::maxProgress() : Concat(step.after, "/", step.needs));
        fullEffect->SetActive(isReady);
        expFill->SetSprite(isReady || isTop ? "fill-green" : "fill-amber");

        auto next = game::NextStep(ball);
        if (next) next->has = step.after;
        ShowStep(*upgradeBtn, next, [this] { OnClickLevelUp(); });
        if (step.stage == Stage::Fuse && !isReady) {
            expButton->Owner().SetActive(true);
            expButton->Sell({}, LocalizeKey::Get("equip_inject"),
                            [this] { OnClickExpButton(); }); // for balls
            for (const char* look : {"main-ready", "unpriced"}) ApplyStyle(expButton->Owner(), look);
        } else {
            ShowStep(*expButton, next, [this] { OnClickExpButton(); }, false);
        }
        expButton->button->SetInteractable(isUpgrade || isReady || gains);
    }

    void RefreshPreviewPanel() {
        const auto* config = FindRow<EquipmentData>(ball.id);
        if (!config) return;
        const EquipAttributeInfo info = GetEquipAttributeInfo(ball);
        const int gains[kCount] = {info.curSizeAdd, info.curWeightAdd, info.curSpeedAdd, info.curTrailAdd};
        const auto points = GetPoints(ball);
        for (std::size_t i = 0; i < kCount; i++) {
            values[i]->SetText(std::to_string(points[std::size_t(kAttributes[i])]));
            bonuses[i]->SetText(gains[i] > 0 ? Concat("+", gains[i]) : "");
            lights[i]->SetActive(kAttributes[i] == ball.curAttr && ball.curAttrValue > 0);
        }
        coinAddView->SetActive(config->coinAdd > 0);
        coinAddTxt->SetText(GameUtil::GetBonusString(config->coinAdd));
        resetAttrBtn->Sell({.type = CostType::Cash, .num = ResetCost()}, LocalizeKey::Get("attr_reset"),
                           [this, price = ResetCost()] { ResetAttribute(price); });
    }
    // The first one is free.
    static int ResetCost() { return Player().guideEquip ? 0 : Global().resetAttrCost; }

    // To the side with the points, or back.
    void Turn(bool toPoints, float seconds = 0.3f) {
        for (auto [panel, on] : {std::pair(fusePanel.Get(), !toPoints), {upgradePanel.Get(), toPoints}}) {
            CanvasGroup& group = CanvasGroup::Of(*panel);
            Tween::KillAll(group);
            panel->SetActive(on || seconds > 0);
            group.blocksTouches = on;
            if (seconds > 0)
                Tween::Fade(group, on ? 1 : 0, seconds).OnComplete([panel = Handle(*panel), on] {
                    if (panel) panel->SetActive(on);
                });
            else
                group.alpha = on ? 1 : 0;
        }
    }
    void SwitchToFusePanel() { Turn(false); }

    // ---- experience and levels

    void OnClickExpButton() {
        const Step step = NextStep();
        if (step.stage == Stage::Upgrade && !step.IsReady())
            return UIManager::Instance().ShowTip(LocalizeKey::lackMaterial(), true);
        if (!fodder->HasValuable() || step.stage != Stage::Fuse) return GoOn();
        UIManager::Instance().Confirm(LocalizeKey::higherEquipFuse(), LocalizeKey::yes(), LocalizeKey::no(),
                                      Guarded(this, &EquipLevelupWindow::GoOn));
    }
    void GoOn() {
        const bool isGuided = EquipGuide::IsAt(Guides::GUIDE_EXP_BUTTON);
        if (!NextStep().IsReady()) {
            GAHelper::DesignEvent("click_transfer");
            LevelUpRequest();
            if (isGuided) EquipGuide::End();
            return;
        }
        Turn(true);
        if (!isGuided) return;
        GAHelper::TutorialLog("fte_39");
        EquipGuide::GoOn(Guides::GUIDE_EQUIP_RESET_ATTR, resetAttrBtn->Owner().rect);
    }

    void OnClickLevelUp() {
        if (EquipGuide::IsAt(Guides::GUIDE_EQUIP_LEVELUP)) GAHelper::TutorialLog("fte_41");
        const Step step = NextStep();
        const bool isUpgrade = step.stage == Stage::Upgrade;
        if (step.stage == Stage::Top) return UIManager::Instance().ShowTip(LocalizeKey::equipMax(), true);
        if (!step.IsReady())
            return UIManager::Instance().ShowTip(
                isUpgrade ? LocalizeKey::lackMaterial() : LocalizeKey::selectBallToFuse(), true);
        GAHelper::DesignEvent(isUpgrade ? "click_upgrade" : "click_level_up");
        if (Player().coin < step.coins)
            return isUpgrade ? UIManager::Instance().ShowLackCoinPopup() : OfferCoins();
        isUpgrade ? UpgradeRequest() : LevelUpRequest();
    }

    void LevelUpRequest() {
        Request([uuid = ball.uuid, used = fodder->Chosen()](
                    auto reply) { return NetworkManager::EquipLevelUp(uuid, used, reply); },
                &EquipLevelupWindow::OnEquipLevelUp, {.answer = [this](EErrorCode code) {
                    EquipGuide::End();
                    return AnswerRefusal(*this, code);
                }});
    }
    void OnEquipLevelUp(const std::optional<EquipItem>& levelUpItem) {
        fodder->Begin(); // some of the experience balls may be left
        SwitchToFusePanel();
        SignalMgr::Raise<EGameEvent::CoinChanged>(false);
        if (EquipGuide::IsAt(Guides::GUIDE_EQUIP_LEVELUP))
            Guides::guideEquipStage = Guides::GUIDE_EXIT_LEVELUP;
        if (levelUpItem) levelUp = StartTask(*this, EquipLevelupAnimation(*levelUpItem));
        Module<BonusWheelDataKeeper>::Instance()->CheckSyncSkyFallPackage();
    }

    Task EquipLevelupAnimation(EquipItem better) {
        constexpr double kBurst = 0.85, kBars = 0.5, kStars = 0.25;
        const bool rises = better.level > ball.level;
        ShowGain();
        ball = better;
        if (!rises) {
            EnterSetup();
            co_return GuideOut();
        }
        const auto still = StandStill();
        upgradeEffect->SetActive(true);
        co_await Seconds(kBurst);
        fodder->Show(ball);
        RefreshPanels();
        co_await Seconds(kBars);
        preview->ShowLevelStarAnim(ball.level);
        upgradeEffect->SetActive(false);
        co_await Seconds(kStars);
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

    // ---- the points that the next step gives besides

    void ResetAttribute(int price) {
        if (Guides::guidingEquip) GAHelper::TutorialLog("fte_40");
        if (Player().cash < price) {
            EquipGuide::End();
            return UIManager::Instance().ShowLackCashPopup();
        }
        Request([uuid = ball.uuid](auto reply) { return NetworkManager::ResetEquipAttribute(uuid, reply); },
                &EquipLevelupWindow::ResetAttrResponse, {.answer = [](EErrorCode) {
                    EquipGuide::End();
                    return false;
                }});
    }
    void ResetAttrResponse() {
        if (const auto* mine = Module<EquipDataKeeper>::Instance()->GetEquipItem(ball.uuid)) ball = *mine;
        Module<UserInfoKeeper>::Instance()->FinishTutorial(ETutorialType::EquipLevelup);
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
    // In the order of kAttributes
    Part<Text> values[kCount]{
        {this, "size/value"}, {this, "weight/value"}, {this, "speed/value"}, {this, "trail/value"}},
        bonuses[kCount]{
            {this, "size/offset"}, {this, "weight/offset"}, {this, "speed/offset"}, {this, "trail/offset"}};
    Part<> lights[kCount]{
        {this, "size/light"}, {this, "weight/light"}, {this, "speed/light"}, {this, "trail/light"}};

    EquipItem ball; // as the server last told it
    TaskHandle levelUp;
    Connection synced;
};
REGISTER_WINDOW(EquipLevelup, EquipLevelupWindow, Popup, "Popup/EquipLevelup", "装备升级界面")

}
