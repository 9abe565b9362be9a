// The numbers that shape the bowling. Lengths in lane units, angles in degrees, times in seconds.
#pragma once
#include "engine/math/Curve.h"

namespace game {

struct GameConfiguration {
    // Camera
    float cameraToBallForwardDist = 1;
    float cameraToBallUpDist = 0.5f;
    float cameraPitchAngle = 10;
    float cameraInitFov = 60;
    engine::Vec3 ballMoveCamOffset{-2, -2, -3};               // right, up, forward of the start spot
    engine::Vec3 remoteBallMoveCamOffset{-0.3f, -1.1f, 3.6f}; // subtracted from the start spot
    engine::Vec3 ballTrackOffset{0, 0, 4};
    engine::Vec3 ballAdjustOffset{0, 0, 5};

    // Lane
    float laneHalfWidth = 0.6f;
    float nearPinDist = 1; // before the rack centre: the ball counts as in the pin area
    float stopSpeedThreshold = 2;

    // The throw: pull back, hold, swing, release
    float throwMaxTime = 15; // change it here: servers go by this default
    float shootPullbackTime = 1;
    float shootPullHoldTime = 0.5f;
    float shootThrowTime = 0.5f;                                   // when the throw's speed gives no time
    engine::Curve ballThrowCurve{{{0, 0, 0, 0}, {1, 0.5f, 0, 0}}}; // ball height over the swing
    float ballHorizonRange = 0.5f;
    float ballVerticalRange = 0.5f; // length of the swing
    float ballThrowHorizonScreenRatio = 0.6f;
    float ballThrowMoveSpeed = 1;
    float ballMovementMaxDuration = 10;
    float waitCheckScoreDuration = 0;
    float waitEndDuration = 2;
    float simulateFPS = 30;
    float playbackSpeedMultiplier = 1.2f;

    // How the ball looks as it rolls
    engine::Vec3 ballInitRotation{0, 90, 0};
    float ballStartRollTime = 1;
    float ballStartRotateSpeed = 120;
    float ballRollRotSpeedMultiplier = 1;
    engine::Vec2 rotateRatioMultiplier{1, 2};
    engine::Vec2 ballSpinSpeedRange{0, 1080};

    // Aim line and gesture
    int ballArcResolution = 20;
    int stickConnectLineResolution = 10;
    float stickConnectLineZDistance = 1;
    engine::Vec2 lineSpeedRange{-0.5f, -2};
    engine::Vec2 remoteHandDragRange{0.5f, 0.5f};
    float dragSendThreshold = 0.01f;
    engine::Vec2 tutorialDragPos{-158, -504};

    // Fun modes
    float pinHorizonGap = 0.5f;
    float pinVerticalGap = 0.5f;
    int dominoPinCount = 100;
    float drunkBowlingRangeX = 0.6f;
    float drunkBowlingStartDistance = 2;
    float drunkBowlingPinOffset = 0.2f;
    float drunkBowlingPinDistance = 1;
    float drunkPinMass = 0.01f;

    FIELDS(cameraToBallForwardDist, cameraToBallUpDist, cameraPitchAngle, cameraInitFov, ballMoveCamOffset,
           remoteBallMoveCamOffset, ballTrackOffset, ballAdjustOffset, laneHalfWidth, nearPinDist,
           stopSpeedThreshold, throwMaxTime, shootPullbackTime, shootPullHoldTime, shootThrowTime,
           ballThrowCurve, ballHorizonRange, ballVerticalRange, ballThrowHorizonScreenRatio,
           ballThrowMoveSpeed, ballMovementMaxDuration, waitCheckScoreDuration, waitEndDuration, simulateFPS,
           playbackSpeedMultiplier, ballInitRotation, ballStartRollTime, ballStartRotateSpeed,
           ballRollRotSpeedMultiplier, rotateRatioMultiplier, ballSpinSpeedRange, ballArcResolution,
           stickConnectLineResolution, stickConnectLineZDistance, lineSpeedRange, remoteHandDragRange,
           dragSendThreshold, tutorialDragPos, pinHorizonGap, pinVerticalGap, dominoPinCount,
           drunkBowlingRangeX, drunkBowlingStartDistance, drunkBowlingPinOffset, drunkBowlingPinDistance,
           drunkPinMass)
};

struct BowlingPlayDataConfiguration {
    // The gesture and what it makes of a throw
    float pointerAngleRange = 0;
    float operationArea = 0.75f; // share of the height below the line that a full pull takes
    float ballVelZMin = 3;
    float velocityXMin = 0;
    float velocityXMax = 5;
    engine::Curve velXAccelerationCurve;
    engine::Curve velocityZCurve;
    engine::Curve thinAngleCurve, wideAngleCurve; // of the test play: sideways speed by angle

    // Lane and pins
    float laneDistance = 16;   // from the rack centre back to the start spot
    float pinGap = 0.2f;       // where the scene has none of its own
    engine::Vec3 centerOfMass; // of every pin; zero: where its shape puts it

    // The test play's own throw
    float ballMass = 1;
    float pinMass = 0.1f;
    float ballScale = 1;
    float ballAngle = 6;
    float curPointerAngle = 0;
    float touchPosX = 0, touchPosY = 0;
    float ballPosX = 0;
    float ballVelZMax = 8;
    float lineLength = 7;
    int PinSolution = 0;

    FIELDS(pointerAngleRange, operationArea, ballVelZMin, velocityXMin, velocityXMax, velXAccelerationCurve,
           velocityZCurve, thinAngleCurve, wideAngleCurve, laneDistance, pinGap, centerOfMass, ballMass,
           pinMass, ballScale, ballAngle, curPointerAngle, touchPosX, touchPosY, ballPosX, ballVelZMax,
           lineLength, PinSolution)
};

}
