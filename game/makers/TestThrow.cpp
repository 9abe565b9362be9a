/*
 * Works out the throw from the stick as the shared lane code does, then adds the sideways push of
 * the pointer.
 */
#include "game/makers/TestThrow.h"

#include "common/lane/ThrowUtil.h"

namespace game {

ThrowParam TestThrow(const BowlingPlayDataConfiguration& config) {
    const engine::Vec2 stick{config.touchPosX, config.touchPosY};
    // A stick.y of 150 in an area of 300 gives 0.5; without an area the power is full.
    const float power = engine::Clamp01(config.operationArea > 0 ? stick.y / config.operationArea : 1);
    ThrowParam thrown =
        GameUtil::CaculateShootParam({stick.x, power}, config.ballVelZMax, config.lineLength, config);
    const float angle = std::abs(config.curPointerAngle);
    const float turn = config.pointerAngleRange > 0 ? engine::Clamp01(angle / config.pointerAngleRange) : 0;
    const engine::Curve& curve = config.ballAngle >= angle ? config.thinAngleCurve : config.wideAngleCurve;
    // The push is opposite in sign to the pointer: -15 in a range of 30 reads the curve at 0.5 and
    // keeps its sign, +15 negates it.
    thrown.velocityXOffset = (config.curPointerAngle >= 0 ? -1.f : 1.f) * curve.At(turn);
    thrown.stickRatio = stick;
    return thrown;
}

}
