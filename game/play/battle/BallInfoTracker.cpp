#include "game/play/battle/BallInfoTracker.h"
#include "game/data/EquipValues.h"

#include "engine/canvas/Canvas.h"
#include "engine/render/Camera.h"
#include "engine/tween/Tween.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(BallInfoTracker)

void BallInfoTracker::TrackBall(const EquipItem& item, BowlingBall& ball) {
    Owner().SetActive(true);
    target = ball;
    fadingIn = false;
    Tween::KillAll(Owner());
    group->alpha = 0;
    level->SetText(GameUtil::GetLevelString(item.level));
    const auto* config = FindRow<EquipmentData>(item.id);
    ballType->color = GameUtil::GetQualityColor(config ? config->equipQuality : EquipQuality::D);
    ballType->SetKey(GameUtil::BallTypeKey(GetBallType(item)));
}

void BallInfoTracker::Hide() {
    constexpr float kFade = 0.25f;
    target.Reset();
    if (!IsActive()) return;
    Tween::KillAll(Owner());
    Tween::Fade(*group, 0, kFade).OnComplete(Guarded(this, [this] { Owner().SetActive(false); }));
}

void BallInfoTracker::OnLateUpdate() {
    const RegularBowlingScene* lane = RegularBowlingScene::Instance();
    if (!target || !lane) return;
    const auto& camera = lane->cameraController->Owner().Need<Camera>();
    const Vec3 place = camera.WorldToScreen(target->Owner().Position());
    if (place.z > 0 && !std::exchange(fadingIn, true)) Tween::Fade(*group, 1, 0.5f);
    Owner().SetPosition(Owner().rect->FindCanvas()->FromScreen(place.XY()));
}

}
