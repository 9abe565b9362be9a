#include "game/equipment/EquipBallPopup.h"

#include "engine/scene/Layout.h"
#include "game/api/EquipmentRoutes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/equipment/EquipGuide.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/transition/Restart.h"

using namespace engine;

namespace game {

REGISTER_WINDOW(EquipBallPopup, EquipBallPopup, Popup, "Popup/EquipBallPopup", "球升级界面")

// Above a comparison the popup has a choice of its own, so that paging leaves the compared ball alone.
int& EquipBallPopup::ShownBallId() const {
    return comparison ? Equipment().compareBallId : Equipment().curSelectBallId;
}
const EquipItem* EquipBallPopup::OwnedBall() const { return Equipment().GetBall(ShownBallId()); }

RectTransform* EquipBallPopup::GetGuideItem(EGuideProxyType type, int step) {
    return type == EGuideProxyType::BallUpgrade && step == 0 ? levelUpBtn->Owner().rect : nullptr;
}

void EquipBallPopup::OnEnterBegin(const std::any&) {
    comparison = UIManager::Instance().GetPopupWindow(EWindow::EquipBallCompare);
    upgradeEff->SetActive(false);
    for (Object* popped : {&levelTxt->Owner(), &expImg->Owner()}) {
        Tween::KillAll(*popped);
        popped->SetLocalScale(Vec3::One());
    }
    maxPreviewToggle->Set(false, false);
    Equipment().curSelectedEquipmentData(); // chooses one where none is
    const auto* row = FindRow<EquipmentData>(ShownBallId());
    const bool hasDetail = !row || !row->expBall; // balls for experience have no points to tell of
    if (hasDetail)
        NewRefreshView();
    else
        RefreshView();
    changed = SignalMgr::Subscribe<EGameEvent::EquipmentUpdate>(this, &EquipBallPopup::RefreshSide);
}

void EquipBallPopup::OnEnterEnd(const std::any&) {
    if (!EquipGuide::IsAt(GuideManager::GUIDE_EQUIP_GOTO_LEVELUP)) return;
    GuideManager::GuideRect(fuseBtn->Owner().rect, true);
    GAHelper::TutorialLog("fte_36");
}

void EquipBallPopup::OnLeaveBegin() {
    if (EquipGuide::IsAt(GuideManager::GUIDE_EQUIP_GOTO_LEVELUP)) EquipGuide::LeaveBall();
    changed.Reset(); // before EquipmentUpdate is raised below
    levelUp.Stop();
    SignalMgr::Raise<EGameEvent::ChangeBall>();
    SignalMgr::Raise<EGameEvent::EquipmentUpdate>();
}

// ---- what both sides show

void EquipBallPopup::RefreshSide() {
    if (isPaging)
        RefreshView();
    else
        NewRefreshView();
}

void EquipBallPopup::Turn(bool toPaging) {
    if (toPaging) levelUp.Stop(); // or another ball would be celebrated
    isPaging = toPaging;
    detail->SetActive(!toPaging);
    paging->Owner().SetActive(toPaging);
    levelUpBtn->Owner().SetActive(false);
    for (const auto* button : {&leftArrowBtn, &rightArrowBtn, &equipBtn, &obtainBtn, &equipLock})
        (*button)->Owner().SetActive(false);
}

void EquipBallPopup::ShowProgress(bool isSeen) {
    for (Object* part : {&expSlider->Owner(), &expImg->Owner()}) part->SetActive(isSeen);
}

void EquipBallPopup::ShowCommon(const EquipmentData& row) {
    selectEquipNameTxt->SetKey(row.name);
    expImg->SetSprite("arrow");
    const EquipItem* ball = OwnedBall();
    if (ball) Equipment().MarkEquipViewed(ball->uuid);
    equipIcon->color = ball ? Color() : kNotOwned;
    const std::string bonus = row.expBall ? "" : CoinBonus(row);
    coinPanel->SetActive(!bonus.empty());
    coinAddDesc->SetText(bonus);
    previewPanel->SetActive(!row.expBall);
    ShowClass(row);
    ShowButtons(row);
    if (ball) lockImg->SetSprite(ball->locked ? "glyph-lock-simple" : "glyph-lock-simple-open");
    const bool isPreview = maxPreviewToggle->IsOn();
    equipIcon->Show([id = row.id, isPreview](EquipDisplaySceneControl& scene) {
        if (const EquipItem* owned = Equipment().GetBall(id))
            scene.SetupBowlingBall(*owned, isPreview);
        else if (const auto* config = FindRow<EquipmentData>(id))
            scene.SetupBowlingBall(*config, isPreview);
    });
}

void EquipBallPopup::ShowButtons(const EquipmentData& row) {
    const bool isOwned = OwnedBall(), canBeThrown = isOwned && !row.expBall;
    equipLock->Owner().SetActive(isOwned);
    obtainBtn->Owner().SetActive(!isOwned);
    fuseBtn->Owner().SetActive(canBeThrown);
    equipBtn->Owner().SetActive(canBeThrown && !Equipment().IsEquipInUse(row.id));
}

// The preview of the top level has the best class that the ball can reach.
void EquipBallPopup::ShowClass(const EquipmentData& row) {
    const EquipItem* ball = OwnedBall();
    EquipQuality quality = ball ? ClassOf(*ball) : row.equipQuality;
    if (maxPreviewToggle->IsOn() && !row.expBall) quality = std::max(row.upgradeQuality, row.equipQuality);
    selectCardImg->Show(quality);
    const auto* qualityRow = FindRow<QualityData>(int(quality));
    qualityTxt->SetKey(qualityRow ? qualityRow->qualityName : "");
    qualityTxt->color = GameUtil::GetQualityColor(quality);
}

void EquipBallPopup::ShowNextStep(const EquipItem& ball) {
    const auto step = NextStep(ball);
    ShowStep(*levelUpBtn, maxPreviewToggle->IsOn() ? std::nullopt : step, [this] { OnClickLevelUp(); });
    expSlider->ShowStep(ball);
    if (!step) return;
    if (step->IsClass()) expImg->SetSprite(GameResManager::GetMaterialSprite(step->materialId));
    levelUpBtn->button->SetInteractable(!levelUp.IsRunning());
}

// ---- the detail

void EquipBallPopup::NewRefreshView() {
    const auto* row = FindRow<EquipmentData>(ShownBallId());
    if (!row) return;
    Turn(false);
    ShowCommon(*row);
    const EquipItem* ball = OwnedBall();
    const EquipAttributeInfo info = ball ? GetEquipAttributeInfo(*ball) : GetEquipAttributeInfo(*row);
    ShowAttributes(info);
    ShowLevel(*row, ball ? ball->level : row->baseLevel);
    if (!ball) {
        lockMask->Show(*row);
        return expSlider->ShowEmpty(*row);
    }
    lockMask->Hide();
    ShowNextStep(*ball);
    SignalMgr::Raise<EGameEvent::OnBallLevelUp>(); // at each refresh: the red dots are shown anew
}

void EquipBallPopup::ShowAttributes(const EquipAttributeInfo& info) {
    const bool isPreview = maxPreviewToggle->IsOn();
    attributes->Show(info, isPreview ? AttributeBars::EShown::Top : AttributeBars::EShown::WithNext);
    gauges->Show(info, isPreview ? BallGauges::Level::Top : BallGauges::Level::Now);
}

void EquipBallPopup::ShowLevel(const EquipmentData& row, int level) {
    const bool isPreview = maxPreviewToggle->IsOn();
    levelTxt->SetText(GameUtil::GetLevelString(isPreview ? row.maxLevel : level));
    ShowProgress(!isPreview);
}

// ---- its next level or class

void EquipBallPopup::OnClickLevelUp() {
    GuideManager::SetGuidePopToggle(false);
    const EquipItem* ball = OwnedBall();
    if (!ball || levelUp.IsRunning()) return;
    const auto step = NextStep(*ball);
    if (!step) return;
    if (!step->IsReady() && !step->IsClass()) return TellWaysUp(*ball);
    if (!step->IsReady()) return OnFuse(); // the material is sold there
    if (Player().coin < step->coins) return UIManager::Instance().ShowLackCoinPopup();
    if (step->IsClass()) return Upgrade(*ball);
    const std::string uuid = ball->uuid; // the signals of a refresh may change the list that has the ball
    maxPreviewToggle->Set(false, false);
    NewRefreshView();
    Request([uuid](auto reply) { return NetworkManager::NewEquipLevelUp(uuid, reply); },
            &EquipBallPopup::OnLevelUp, SyncIfRefused(*this));
}

void EquipBallPopup::TellWaysUp(const EquipItem& ball) {
    const auto& row = RowOf<EquipmentData>(ball.id);
    const auto stay = [] {};
    UIManager::Instance().ShowCommonPopup(
        LocalizeKey::Get(row.name), LocalizeKey::Get("ball_lacks_exp_tip"), LocalizeKey::Get("equip_obtain"),
        LocalizeKey::Get("equip_fuse"), [] { OfferChest(); }, Guarded(this, &EquipBallPopup::OnFuse), stay);
}

void EquipBallPopup::OnLevelUp(const std::optional<EquipItem>& levelupItem) {
    if (levelupItem) levelUp = StartTask(*this, LevelupAnimation(*levelupItem));
    SignalMgr::Raise<EGameEvent::CoinChanged>(false);
}

// The stage lights up, the bars grow, and then the new level springs forth.
Task EquipBallPopup::LevelupAnimation(EquipItem levelupItem) {
    constexpr double kLightSeconds = 0.6, kPauseSeconds = 1;
    levelUpBtn->button->SetInteractable(false);
    upgradeEff->SetActive(false);
    if (auto* scene = EquipDisplaySceneControl::Find()) scene->Burst();
    co_await Seconds(kLightSeconds);
    const EquipAttributeInfo info = GetEquipAttributeInfo(levelupItem);
    gauges->Grow(info);
    co_await attributes->Grow(info);
    co_await Seconds(kPauseSeconds);
    levelTxt->SetText(GameUtil::GetLevelString(levelupItem.level));
    Tween::Scale(levelTxt->Owner(), {1.5f, 1.5f, 1}, 0.4f).SetFrom().SetEase(Ease::OutBack);
    Tween::Scale(expImg->Owner(), {1.6f, 1.6f, 1}, 0.8f);
    Tween::Scale(expImg->Owner(), {1, 1, 1}, 0.2f).SetDelay(0.8f);
    AudioManager::Instance().PlayEffectSource(AudioEnum::levelUp);
    Restart(*upgradeEff);
    levelUp = {}; // the task goes on, but doesn't count as running: the button can be pressed again
    RefreshSide();
}

void EquipBallPopup::Upgrade(const EquipItem& ball) {
    Request([uuid = ball.uuid](auto reply) { return NetworkManager::EquipUpgrade(uuid, reply); },
            &EquipBallPopup::OnUpgraded, SyncIfRefused(*this));
}

void EquipBallPopup::OnUpgraded(const std::optional<EquipItem>& upgraded) {
    RefreshSide();
    SignalMgr::Raise<EGameEvent::CoinChanged>(false);
    if (upgraded) UIManager::Instance().ShowUpgradeEquip(*upgraded);
}

void EquipBallPopup::OnFuse() {
    const EquipItem* ball = OwnedBall();
    if (!ball) return;
    EquipGuide::Advance(GuideManager::GUIDE_EQUIP_GOTO_LEVELUP, GuideManager::GUIDE_EQUIP_CHOOSE_FUSE,
                        "fte_37");
    UIManager::Instance().ShowPopupWindow(EWindow::EquipLevelup, ShowOption::Data(*ball));
}

void EquipBallPopup::OnEquipBall() {
    const EquipItem* ball = OwnedBall();
    if (!ball) return;
    const EquipItem chosen = *ball; // the list may change meanwhile
    Close();
    if (comparison) comparison->Close();
    SignalMgr::Raise<EGameEvent::ChangeEquipBall>(chosen);
}

// ---- the side that pages through all balls

std::vector<int> EquipBallPopup::AllBalls() {
    std::vector<int> balls;
    for (const EquipItem& ball : Equipment().GetOwnedBallList()) balls.push_back(ball.id);
    for (EBallType type : kBallTypes)
        for (const EquipmentData* row : Equipment().BallConfigList(type))
            if (!Equipment().IsBallOwned(row->id)) balls.push_back(row->id);
    return balls;
}

void EquipBallPopup::RefreshView() {
    const auto* row = FindRow<EquipmentData>(ShownBallId());
    if (!row) return;
    Turn(true);
    ShowCommon(*row);
    lockMask->Hide();
    const std::vector<int> balls = AllBalls(); // never empty, since the tables have some
    leftArrowBtn->Owner().SetActive(row->id != balls.front());
    rightArrowBtn->Owner().SetActive(row->id != balls.back());

    const EquipItem* owned = OwnedBall();
    const bool isPreview = maxPreviewToggle->IsOn();
    paging->Show(*row, owned, isPreview);
    const bool canBeThrown = owned && !row->expBall;
    ShowProgress(canBeThrown && !isPreview);
    if (canBeThrown) ShowNextStep(*owned);
    if (row->expBall) return gauges->ShowEmpty();
    gauges->Show(owned ? GetEquipAttributeInfo(*owned) : GetEquipAttributeInfo(*row),
                 isPreview ? BallGauges::Level::Top : BallGauges::Level::Now);
}

void EquipBallPopup::Page(int way) {
    const std::optional<int> next = NeighbourOf(ShownBallId(), AllBalls(), way);
    if (!next) return;
    ShownBallId() = *next;
    maxPreviewToggle->Set(false, false);
    RefreshView();
}

void EquipBallPopup::OnLockEquip() {
    if (!OwnedBall()) return;
    Request(
        [id = ShownBallId()](auto reply) -> IRequest* {
            const EquipItem* ball = Equipment().GetBall(id);
            return ball ? NetworkManager::LockEquipRequest(ball->uuid, !ball->locked, reply) : nullptr;
        },
        &EquipBallPopup::OnLocked);
}

void EquipBallPopup::OnLocked() {
    RefreshView();
    const EquipItem* ball = OwnedBall();
    if (!ball) return;
    UIManager::Instance().ShowTip(ball->locked ? LocalizeKey::locked() : LocalizeKey::unlocked(), true);
}

void EquipBallPopup::OnObtain() {
    const auto* row = FindRow<EquipmentData>(ShownBallId());
    if (!row) return;
    if (!OwnedBall()) GAHelper::DesignEvent("get_button_ball_" + QualityEvent(row->equipQuality));
    OfferChest(row->equipQuality);
}

}
