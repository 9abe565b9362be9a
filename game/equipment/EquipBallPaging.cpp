// The paging view of EquipBallPopup.
#include "common/tables/GlobalConfigData.h"
#include "game/api/EquipmentRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/equipment/EquipBallPopup.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

namespace {

constexpr int kLevels = 5; // of a class

std::array<int, 5> Top(const EquipAttributeInfo& info, int aim) {
    const auto values = AttributesOf(info);
    return {values[2].top, values[0].top, values[1].top, aim, values[3].top};
}

}

struct EquipBallPopup::Points {
    std::array<int, kPoints> values{}, top{}; // size, weight, speed, aim, trail
    bool isInUse = false;
};

std::vector<int> EquipBallPopup::AllBalls() const {
    std::vector<int> balls;
    for (const EquipItem& ball : Equipment().GetOwnedBallList()) balls.push_back(ball.id);
    for (auto type : {EBallType::Weight, EBallType::Speed, EBallType::Size, EBallType::Trail})
        for (const EquipmentData* row : Equipment().BallConfigList(type))
            if (!Equipment().IsBallOwned(row->id)) balls.push_back(row->id);
    return balls;
}

void EquipBallPopup::Page(int way) {
    const std::vector<int> balls = AllBalls();
    const auto at = std::ranges::find(balls, Shown()) - balls.begin() + way;
    if (at < 0 || at >= std::ssize(balls)) return;
    Shown() = balls[std::size_t(at)];
    maxPreviewToggle->Set(false, false);
    RefreshView();
}

void EquipBallPopup::RefreshView() {
    const auto* row = FindRow<EquipmentData>(Shown());
    if (!row) return;
    Turn(true);
    ShowCommon(*row);
    lockMask->Hide();
    const std::vector<int> balls = AllBalls();
    leftArrowBtn->Owner().SetActive(Shown() != balls.front());
    rightArrowBtn->Owner().SetActive(Shown() != balls.back());
    infoPanel->SetActive(!row->expBall);
    expBallTip->Owner().SetActive(row->expBall);
    expBallTip->SetKey(row->expBall ? "eq_ball_use_exp_" + QualityEvent(row->equipQuality) : "");

    const EquipItem* ball = Ball();
    const bool isInUse = ball && Equipment().IsEquipInUse(Shown());
    inUseGo->SetActive(isInUse);
    equipBtn->Owner().SetActive(ball && !isInUse && !row->expBall);
    obtainBtn->Owner().SetActive(!ball);
    for (Object* progress : {&expSlider->Owner(), &expImg->Owner()})
        progress->SetActive(ball && !row->expBall && !maxPreviewToggle->IsOn());
    selectStarView->SetLevel(ball ? ball->level : 1);
    ShowClass();
    if (!ball) {
        ShowPoints(*row, {{row->sizeShow, row->weightShow, row->speedShow, row->aim, row->trailShow},
                          Top(GetEquipAttributeInfo(*row), row->aim)});
        return;
    }
    Equipment().MarkEquipViewed(ball->uuid);
    if (!row->expBall) ShowUpgrade(*ball, *row);
    const auto values = GetPoints(*ball);
    ShowPoints(*row, {values, Top(GetEquipAttributeInfo(*ball), values[3]), isInUse});
}

// What the next level or class takes.
void EquipBallPopup::ShowUpgrade(const EquipItem& ball, const EquipmentData& row) {
    const auto* upgrade = Module<GameDataHub>::Instance()->GetEquipUpgradeData(EquipQuality(ball.quality));
    const bool hasLevels = ball.level < kLevels;
    levelUpBtn->Owner().SetActive(upgrade && (hasLevels || ball.quality < int(row.upgradeQuality)));
    if (!levelUpBtn->Owner().IsActiveSelf()) return expSlider->ShowFull(LocalizeKey::maxProgress());
    levelUpBtn->SetInteractable(!levelUp.IsRunning() && (!hasLevels || CanLevelUp(ball)));
    if (hasLevels) {
        expSlider->Show(ball.exp, upgrade->GetXpRequire(ball.level));
        levelupCost->SetCost({.num = upgrade->GetLevelUpCost(ball.level)},
                             LocalizeKey::Get(LocalizeKey::LEVEL_UP));
    } else {
        expSlider->Show(Module<UserInfoKeeper>::Instance()->GetMaterialItemNum(upgrade->materialId),
                        upgrade->materialNeed);
        expImg->SetSprite(GameResManager::GetMaterialSprite(upgrade->materialId));
        levelupCost->SetCost({.num = upgrade->upgradeCoin}, LocalizeKey::Get(LocalizeKey::UPGRADE));
    }
}

void EquipBallPopup::ShowPoints(const EquipmentData& row, const Points& points) {
    const bool isPreview = maxPreviewToggle->IsOn();
    int toCome = 0;
    for (std::size_t i = 0; i < kPoints; i++) {
        descViews[i]->SetText(row.expBall ? "-" : std::to_string(points.values[i]));
        const int more = points.top[i] - points.values[i];
        toCome += more;
        offsets[i]->SetText(isPreview && more > 0 && !row.expBall ? Concat("(", points.top[i], ")") : "");
    }
    remainPointsTxt->Owner().SetActive(isPreview);
    remainPointsTxt->SetText(Format(LocalizeKey::remainPoints(), toCome));
    const auto* global = Module<GameDataHub>::Instance()->GlobalConfig();
    if (row.expBall || !global) return SetGauges({}, 0);
    const auto share = [](int value, int most) { return most > 0 ? Clamp01(float(value) / float(most)) : 1; };
    const auto next = [&](std::size_t i, int most) {
        return isPreview ? share(points.top[i], most) : points.isInUse ? share(points.values[i], most) : 0;
    };
    constexpr std::size_t kSpeed = 2, kTrail = 4;
    SetGauges({next(kTrail, global->maxTrail), share(points.values[kTrail], global->maxTrail),
               next(kSpeed, global->maxSpeed), share(points.values[kSpeed], global->maxSpeed)},
              0);
}

// ---- what can be done with it

void EquipBallPopup::Upgrade(const EquipItem& ball) {
    const auto* upgrade = Module<GameDataHub>::Instance()->GetEquipUpgradeData(EquipQuality(ball.quality));
    if (!upgrade) return;
    const auto& player = *Module<UserInfoKeeper>::Instance();
    auto& ui = UIManager::Instance();
    if (player.GetMaterialItemNum(upgrade->materialId) < upgrade->materialNeed)
        return ui.ShowTip(LocalizeKey::lackMaterial(), true);
    if (player.coin < upgrade->upgradeCoin) return ui.ShowLackCoinPopup();
    Request([uuid = ball.uuid](auto reply) { return NetworkManager::EquipUpgrade(uuid, reply); },
            &EquipBallPopup::OnUpgraded,
            {.answer = [this](EErrorCode code) { return AnswerRefusal(*this, code); }});
}

void EquipBallPopup::OnUpgraded(const std::optional<EquipItem>& upgraded) {
    RefreshView();
    SignalMgr::Raise<EGameEvent::CoinChanged>(false);
    if (upgraded) UIManager::Instance().ShowUpgradeEquip(*upgraded);
}

void EquipBallPopup::OnLockEquip() {
    if (!Ball()) return;
    Request(
        [id = Shown()](auto reply) -> IRequest* {
            const EquipItem* ball = Equipment().GetBall(id);
            return ball ? NetworkManager::LockEquipRequest(ball->uuid, !ball->locked, reply) : nullptr;
        },
        &EquipBallPopup::OnLocked);
}

void EquipBallPopup::OnLocked() {
    RefreshView();
    const EquipItem* ball = Ball();
    if (ball)
        UIManager::Instance().ShowTip(ball->locked ? LocalizeKey::locked() : LocalizeKey::unlocked(), true);
}

void EquipBallPopup::OnObtain() {
    if (const auto* row = FindRow<EquipmentData>(Shown()); row && !Ball())
        GAHelper::DesignEvent("get_button_ball_" + QualityEvent(row->equipQuality));
    UIManager::Instance().ShowPopupWindow(EWindow::GainEquipBox);
}

}
