// The paging view of EquipBallPopup.
#include "game/api/EquipmentRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/equipment/EquipBallPopup.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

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
    expBallTip->SetKey(row->expBall ? GameUtil::ExperienceBallKey(row->equipQuality) : "");

    const EquipItem* ball = Ball();
    const bool isInUse = ball && Equipment().IsEquipInUse(Shown());
    inUseGo->SetActive(isInUse);
    equipBtn->Owner().SetActive(ball && !isInUse && !row->expBall);
    obtainBtn->Owner().SetActive(!ball);
    for (Object* progress : {&expSlider->Owner(), &expImg->Owner()})
        progress->SetActive(ball && !row->expBall && !maxPreviewToggle->IsOn());
    selectStarView->SetLevel(maxPreviewToggle->IsOn() ? row->maxLevel : ball ? ball->level : 1);
    ShowClass();
    if (ball && !row->expBall) ShowStep(*ball);
    ShowPoints(*row, ball ? GetEquipAttributeInfo(*ball) : GetEquipAttributeInfo(*row));
}

void EquipBallPopup::ShowPoints(const EquipmentData& row, const EquipAttributeInfo& info) {
    const bool isPreview = maxPreviewToggle->IsOn();
    const auto values = AttributesOf(info);
    int toCome = 0;
    for (std::size_t i = 0; i < kPoints; i++) {
        const auto& value = values[i];
        descViews[i]->SetText(row.expBall ? "-" : std::to_string(value.now));
        toCome += value.top - value.now;
        offsets[i]->SetText(isPreview && value.top > value.now && !row.expBall ? Concat("(", value.top, ")")
                                                                               : "");
    }
    remainPointsTxt->Owner().SetActive(isPreview);
    remainPointsTxt->SetText(Format(LocalizeKey::remainPoints(), toCome));
    row.expBall ? SetGauges({}, 0) : RefreshGauges(info, 0);
}

// ---- what can be done with it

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
    const auto* row = FindRow<EquipmentData>(Shown());
    if (!row) return;
    if (!Ball()) GAHelper::DesignEvent("get_button_ball_" + QualityEvent(row->equipQuality));
    OfferChest(row->equipQuality);
}

}
