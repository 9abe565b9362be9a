#include "game/play/battle/BallInfoTracker.h"
#include "game/data/EquipValues.h"

#include "engine/canvas/Canvas.h"
#include "engine/render/Camera.h"
#include "engine/tween/Tween.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/widgets/Wording.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(BallInfoTracker)

namespace {

// What a ball is best at.
struct BallStrength {
    const char *sign, *benefit; // a sprite and a term
    int points;
};

BallStrength StrengthOf(const EquipItem& item) {
    using Info = EquipAttributeInfo;
    static constexpr struct {
        const char* sign;
        int Info::* value;
        const char* benefit;
    } kinds[] = {{"glyph-barbell", &Info::weight, "battle_ball_weight"},
                 {"glyph-gauge", &Info::speed, "battle_ball_speed"},
                 {"glyph-circles-three", &Info::size, "battle_ball_size"},
                 {"glyph-crosshair-simple", &Info::trail, "battle_ball_trail"}};
    const auto& kind = kinds[std::size_t(GetBallType(item))];
    return {kind.sign, kind.benefit, GetEquipAttributeInfo(item).*kind.value};
}

}

void BallInfoTracker::TrackBall(const EquipItem& item, BowlingBall& ball) {
    Owner().SetActive(true);
    target = ball;
    fadingIn = false;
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
    constexpr float kFade = 0.25f;
    target.Reset();
    group->blocksTouches = false; // the throw may begin there
    if (!IsActive()) return;
    Tween::KillAll(Owner());
    Tween::Fade(*group, 0, kFade).OnComplete(Guarded(this, [this] { Owner().SetActive(false); }));
}

void BallInfoTracker::OnTap() {
    if (RegularBowlingScene* lane = RegularBowlingScene::Instance(); lane && target)
        lane->Balls().Tap(*target);
}

void BallInfoTracker::OnLateUpdate() {
    const RegularBowlingScene* lane = RegularBowlingScene::Instance();
    if (!target || !lane) return;
    const auto& camera = lane->cameraController->Owner().Need<Camera>();
    const Vec3 foot = target->Owner().Position() - Vec3::Up() * target->realRadius();
    const Vec3 place = camera.WorldToScreen(foot);
    if (place.z > 0 && !std::exchange(fadingIn, true)) Tween::Fade(*group, 1, 0.5f);
    Owner().SetPosition(Owner().rect->FindCanvas()->FromScreen(place.XY()));
    constexpr float kRoomBelow = 164; // for the label
    Vec2 held = Owner().rect->AnchoredPosition();
    held.y = std::max(held.y, kRoomBelow - Owner().rect->Parent()->Size().y / 2);
    Owner().rect->SetAnchoredPosition(held);
}

}
