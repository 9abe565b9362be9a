#include "game/simulation/LaneGround.h"

#include "common/GameConstDefine.h"
#include "common/lane/LanePhysics.h"
#include "engine/physics/Colliders.h"

namespace game {

using namespace GameConstDefine;

REGISTER_COMPONENT(LaneGround)
REGISTER_COMPONENT(DeactivateTrigger)
DEFINE_FIELDS(LaneGround, length, sideLength)

static const char* NameOf(const LaneBox& box) {
    switch (box.use) {
    case LaneBox::Use::Solid:
        return "solid";
    case LaneBox::Use::Pit:
        return "pit";
    case LaneBox::Use::Gutter:
        break;
    }
    return box.low.x + box.high.x < 0 ? "gutter-left" : "gutter-right";
}

void LaneGround::OnAwake() {
    for (const LaneBox& box : LaneBoxes({.length = length, .sideLength = sideLength})) {
        using Use = LaneBox::Use;
        engine::Object& object = engine::Object::Create(NameOf(box), &Owner());
        object.tag = box.tag;
        object.SetLocalPosition((box.low + box.high) * 0.5f);
        object.SetLocalScale(box.high - box.low);
        auto& collider = object.Add<engine::BoxCollider>();
        collider.SetBounce(box.bounce);
        collider.SetTrigger(box.use != Use::Solid);
        if (box.use == Use::Pit) object.Add<DeactivateTrigger>();
    }
}

void DeactivateTrigger::OnTriggerEnter(engine::Object& other) {
    if (other.tag == BOWLING_BALL_TAG || other.tag == PIN_TAG) other.SetActive(false);
}

}
