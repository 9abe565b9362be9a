// The side of EquipBallPopup that pages through all balls: the points of the shown ball, and buttons to use,
// lock or obtain it.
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

// ---- the balls

std::vector<int> EquipBallPopup::AllBalls() const {
    std::vector<int> balls;
    for (const EquipItem& ball : Equipment().GetOwnedBallList()) balls.push_back(ball.id);
    for (EBallType type : kBallTypes)
        for (const EquipmentData* row : Equipment().BallConfigList(type))
            if (!Equipment().IsBallOwned(row->id)) balls.push_back(row->id);
    return balls;
}

void EquipBallPopup::Page(int way) {
    const std::vector<int> balls = AllBalls(); // with the shown one
    const auto current = std::ranges::find(balls, ShownBallId()) - balls.begin();
    const auto next = current + way;
    if (next < 0 || next >= std::ssize(balls)) return;
    ShownBallId() = balls[std::size_t(next)];
    maxPreviewToggle->Set(false, false);
    RefreshView();
}

void EquipBallPopup::RefreshView() {
    const auto* row = FindRow<EquipmentData>(ShownBallId());
    if (!row) return;
    Turn(true);
    ShowCommon(*row);
    lockMask->Hide();
    const std::vector<int> balls = AllBalls(); // never empty, since the tables have some
    leftArrowBtn->Owner().SetActive(ShownBallId() != balls.front());
    rightArrowBtn->Owner().SetActive(ShownBallId() != balls.back());

    // Balls for experience are never thrown: a text in place of their points says what they are for.
    const bool isForThrows = !row->expBall;
    infoPanel->SetActive(isForThrows);
    expBallTip->Owner().SetActive(!isForThrows);
    expBallTip->SetKey(isForThrows ? "" : GameUtil::ExperienceBallKey(row->equipQuality));

    const EquipItem* owned = OwnedBall();
    const bool isInUse = owned && Equipment().IsEquipInUse(ShownBallId());
    inUseGo->SetActive(isInUse);
    equipBtn->Owner().SetActive(owned && isForThrows && !isInUse);
    obtainBtn->Owner().SetActive(!owned);

    const bool isPreview = maxPreviewToggle->IsOn();
    ShowProgress(owned && isForThrows && !isPreview);
    const int level = owned ? owned->level : 1;
    selectStarView->SetLevel(isPreview ? row->maxLevel : level);
    ShowClass(*row);
    if (owned && isForThrows) ShowNextStep(*owned);
    ShowPoints(*row, owned ? GetEquipAttributeInfo(*owned) : GetEquipAttributeInfo(*row));
}

void EquipBallPopup::ShowPoints(const EquipmentData& row, const EquipAttributeInfo& info) {
    const bool isPreview = maxPreviewToggle->IsOn();
    const auto values = AttributesOf(info);
    int pointsToCome = 0; // until the ball is at its highest level
    for (std::size_t i = 0; i < kPoints; i++) {
        const AttributeValue& value = values[i];
        const bool showsTop = isPreview && value.top > value.now && !row.expBall;
        descViews[i]->SetText(row.expBall ? "-" : std::to_string(value.now));
        offsets[i]->SetText(showsTop ? Concat("(", value.top, ")") : "");
        pointsToCome += value.top - value.now;
    }
    remainPointsTxt->Owner().SetActive(isPreview);
    remainPointsTxt->SetText(Format(LocalizeKey::remainPoints(), pointsToCome));
    if (row.expBall)
        SetGauges({}, 0);
    else
        RefreshGauges(info, 0);
}

// ---- the buttons

// Locks the ball, so that it can't be used up for another one, or unlocks it.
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
