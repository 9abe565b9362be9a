#include "game/simulation/LaneGround.h"

#include "common/GameConstDefine.h"
#include "common/lane/LanePhysics.h"
#include "engine/physics/Colliders.h"

namespace game {

using namespace GameConstDefine;

REGISTER_COMPONENT(LaneGround)
REGISTER_COMPONENT(DeactivateTrigger)
DEFINE_FIELDS(LaneGround, length, sideLength)

void LaneGround::OnAwake() {
    LaneSize size;
    size.length = length;
    size.sideLength = sideLength;
    for (const LaneBox& box : LaneBoxes(size)) {
        using Use = LaneBox::Use;
        const engine::Vec3 middle = (box.low + box.high) * 0.5f;
        const char* name = box.use == Use::Solid ? "solid"
                           : box.use == Use::Pit ? "pit"
                           : middle.x < 0        ? "gutter-left"
                                                 : "gutter-right";
        engine::Object& object = engine::Object::Create(name, &Owner());
        object.tag = box.tag;
        object.SetLocalPosition(middle);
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
