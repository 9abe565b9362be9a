#include "game/play/battle/BallInfoTracker.h"

#include "engine/canvas/Canvas.h"
#include "engine/render/Camera.h"
#include "engine/tween/Tween.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/widgets/Wording.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(BallInfoTracker)

namespace {

struct BallStrength {
    const char *sign, *benefit; // a sprite and a term
    int points;
};

BallStrength StrengthOf(const EquipItem& item) {
    const EquipAttributeInfo info = GetEquipAttributeInfo(item);
    switch (GetBallType(item)) {
    case EBallType::Weight:
        return {"glyph-barbell", "battle_ball_weight", info.weight};
    case EBallType::Speed:
        return {"glyph-gauge", "battle_ball_speed", info.speed};
    case EBallType::Size:
        return {"glyph-circles-three", "battle_ball_size", info.size};
    case EBallType::Trail:
        break;
    }
    return {"glyph-crosshair-simple", "battle_ball_trail", info.trail};
}

}

void BallInfoTracker::TrackBall(const EquipItem& item, BowlingBall& ball) {
    Owner().SetActive(true);
    target = ball;
    hasAppeared = false;
    Tween::KillAll(Owner());
    group->alpha = 0;
    group->blocksTouches = true;
    Wording::Say(*level, [reached = item.level] { return GameUtil::GetLevelString(reached); });
    const auto* config = FindRow<EquipmentData>(item.id);
    ballName->SetKey(config ? config->name : "");
    const int ballQuality = int(ClassOf(item));
    crest->SetSprite(GameResManager::GetQualityBackgroundBar(ballQuality));
    quality->SetText(GameUtil::GetQualityLetter(ballQuality));
    const BallStrength strength = StrengthOf(item);
    ballType->SetKey(strength.benefit);
    sign->SetSprite(strength.sign);
    value->SetText(std::to_string(strength.points));
}

void BallInfoTracker::Hide() {
    constexpr float kFadeSeconds = 0.25f;
    target.Reset();
    group->blocksTouches = false; // the throw may begin there
    if (!IsActive()) return;
    Tween::KillAll(Owner());
    Tween::Fade(*group, 0, kFadeSeconds).OnComplete(Guarded(this, [this] { Owner().SetActive(false); }));
}

void BallInfoTracker::OnTap() {
    if (RegularBowlingScene* lane = RegularBowlingScene::Instance(); lane && target)
        lane->Balls().Tap(*target);
}

void BallInfoTracker::OnLateUpdate() {
    constexpr float kFadeSeconds = 0.5f;
    constexpr float kLabelHeight = 164; // canvas units, which stay free below its place
    const RegularBowlingScene* lane = RegularBowlingScene::Instance();
    if (!target || !lane) return;
    const auto& camera = lane->cameraController->Owner().Need<Camera>();
    const Vec3 foot = target->Owner().Position() - Vec3::Up() * target->realRadius();
    const Vec3 place = camera.WorldToScreen(foot);
    const bool isBeforeCamera = place.z > 0;
    if (isBeforeCamera && !hasAppeared) {
        hasAppeared = true;
        Tween::Fade(*group, 1, kFadeSeconds);
    }
    Owner().SetPosition(Owner().rect->FindCanvas()->FromScreen(place.XY()));
    Vec2 held = Owner().rect->AnchoredPosition();
    held.y = std::max(held.y, kLabelHeight - Owner().rect->Parent()->Size().y / 2);
    Owner().rect->SetAnchoredPosition(held);
}

}
