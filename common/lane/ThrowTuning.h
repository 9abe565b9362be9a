// The numbers that shape the bowling, which designers change in two files of the package. Lengths are in lane
// units, angles in degrees, times in seconds. The two values of a Vec2 are the ends of a range.
#pragma once
#include "engine/math/Curve.h"

namespace game {

// ---- the file GameConfiguration.json: cameras, the course of a throw, how things move and look

// The camera, behind the ball.
struct CameraTuning {
    float cameraToBallForwardDist = 1;
    float cameraToBallUpDist = 0.5f;
    float cameraPitchAngle = 10;
    float cameraInitFov = 60;
    engine::Vec3 ballMoveCamOffset{-2, -2, -3};               // right, up, forward of the start spot
    engine::Vec3 remoteBallMoveCamOffset{-0.3f, -1.1f, 3.6f}; // subtracted from the start spot
    // The point that it looks at, from the ball: while a ball is chosen, and while the player aims
    engine::Vec3 ballTrackOffset{0, 0, 4};
    engine::Vec3 ballAdjustOffset{0, 0, 5};
    FIELDS(cameraToBallForwardDist, cameraToBallUpDist, cameraPitchAngle, cameraInitFov, ballMoveCamOffset,
           remoteBallMoveCamOffset, ballTrackOffset, ballAdjustOffset)
};

struct LaneTuning {
    float laneHalfWidth = 0.6f;
    float nearPinDist = 1;        // before the rack centre: from there on, the ball is among the pins
    float stopSpeedThreshold = 2; // forward speed below which the ball is too slow to go on
    FIELDS(laneHalfWidth, nearPinDist, stopSpeedThreshold)
};

// The throw: pull back, hold, swing, release, roll.
struct SwingTuning {
    float throwMaxTime = 15; // of a whole turn. Change it here: servers go by this default, not by the file
    float shootPullbackTime = 1;
    float shootPullHoldTime = 0.5f;
    float shootThrowTime = 0.5f; // when the throw's speed gives no time
    // The ball's height over the swing
    engine::Curve ballThrowCurve{{{0, 0, 0, 0}, {1, 0.5f, 0, 0}}};
    float ballHorizonRange = 0.5f;            // how far to either side the ball can be put
    float ballVerticalRange = 0.5f;           // length of the swing
    float ballThrowHorizonScreenRatio = 0.6f; // share of the screen's width that moves the ball all the way
    float ballThrowMoveSpeed = 1;             // with which the ball follows the finger
    float ballMovementMaxDuration = 10;       // of the roll; then the throw ends
    float waitCheckScoreDuration = 0;         // after the roll, until the score is counted
    float waitEndDuration = 2;                // the same until the next throw, so that it is longer
    float simulateFPS = 30;                   // in which a throw is simulated ahead while the ball is swung
    float playbackSpeedMultiplier = 1.2f;     // with which the opponent's throws are shown
    FIELDS(throwMaxTime, shootPullbackTime, shootPullHoldTime, shootThrowTime, ballThrowCurve,
           ballHorizonRange, ballVerticalRange, ballThrowHorizonScreenRatio, ballThrowMoveSpeed,
           ballMovementMaxDuration, waitCheckScoreDuration, waitEndDuration, simulateFPS,
           playbackSpeedMultiplier)
};

// How the ball looks as it rolls.
struct BallRollTuning {
    engine::Vec3 ballInitRotation{0, 90, 0};
    float ballStartRollTime = 1;              // until it rolls forward; before, it only spins like a top
    float ballStartRotateSpeed = 120;         // how fast the roll speeds up
    float ballRollRotSpeedMultiplier = 1;     // of the roll that the ball's speed makes
    engine::Vec2 rotateRatioMultiplier{1, 2}; // another one, by how far the stick was drawn
    engine::Vec2 ballSpinSpeedRange{0, 1080}; // of the spin, by the hook
    FIELDS(ballInitRotation, ballStartRollTime, ballStartRotateSpeed, ballRollRotSpeedMultiplier,
           rotateRatioMultiplier, ballSpinSpeedRange)
};

// Aim line and gesture.
struct AimTuning {
    int ballArcResolution = 20;             // points of the aim line
    int stickConnectLineResolution = 10;    // points of the band between finger and ball
    float stickConnectLineZDistance = 1;    // that band's distance from the camera
    engine::Vec2 lineSpeedRange{-0.5f, -2}; // how fast its pattern flows, by the pull
    // How far the opponent's hand moves across and along the lane
    engine::Vec2 remoteHandDragRange{0.5f, 0.5f};
    float dragSendThreshold = 0.01f;          // the smallest move of the stick that the opponent is sent
    engine::Vec2 tutorialDragPos{-158, -504}; // where the tutorial's hand begins, on the screen
    FIELDS(ballArcResolution, stickConnectLineResolution, stickConnectLineZDistance, lineSpeedRange,
           remoteHandDragRange, dragSendThreshold, tutorialDragPos)
};

struct FunModeTuning {
    // Domino: the distances between its pins, across and along the lane
    float pinHorizonGap = 0.5f;
    float pinVerticalGap = 0.5f;
    int dominoPinCount = 100;

    // Drunk bowling: its pins stand one behind the other, each a random step to the side
    float drunkBowlingRangeX = 0.6f;     // the furthest from the middle
    float drunkBowlingStartDistance = 2; // from the start spot to the first pin
    float drunkBowlingPinOffset = 0.2f;  // the largest step to the side
    float drunkBowlingPinDistance = 1;   // between two pins, along the lane
    float drunkPinMass = 0.01f;
    FIELDS(pinHorizonGap, pinVerticalGap, dominoPinCount, drunkBowlingRangeX, drunkBowlingStartDistance,
           drunkBowlingPinOffset, drunkBowlingPinDistance, drunkPinMass)
};

// The file has the fields of all parts in one record.
template <class... Parts> struct TuningOf : Parts... {
    void VisitFields(engine::FieldVisitor& visitor) { (Parts::VisitFields(visitor), ...); }
};
struct GameConfiguration
    : TuningOf<CameraTuning, LaneTuning, SwingTuning, BallRollTuning, AimTuning, FunModeTuning> {};

// The file BowlingPlayDataConfig.json: what a gesture makes of a throw. Speeds are in lane units a second.
struct BowlingPlayDataConfiguration {
    float pointerAngleRange = 0;         // the largest angle of the gesture in the test play
    float operationArea = 0.75f;         // share of the height below the line that a full pull takes
    float ballVelZMin = 3;               // the slowest throw
    float velocityXMin = 0;              // sideways speed, from a straight pull
    float velocityXMax = 5;              // to one as far to the side as can be
    engine::Curve velXAccelerationCurve; // how much the ball hooks, by the pull to the side
    engine::Curve velocityZCurve;        // share of the highest speed, by the pull back
    // Of the test play: sideways speed by angle
    engine::Curve thinAngleCurve, wideAngleCurve;

    // Lane and pins
    float laneDistance = 16;   // from the rack centre back to the start spot
    float pinGap = 0.2f;       // where the scene has none of its own
    engine::Vec3 centerOfMass; // of every pin; zero: where its shape puts it

    // The throw that the makers' test play repeats
    float ballMass = 1;
    float pinMass = 0.1f;
    float ballScale = 1;
    float ballAngle = 6;
    float curPointerAngle = 0;
    float touchPosX = 0, touchPosY = 0;
    float ballPosX = 0;
    float ballVelZMax = 8;
    float lineLength = 7;
    int PinSolution = 0; // the layout of pins

    FIELDS(pointerAngleRange, operationArea, ballVelZMin, velocityXMin, velocityXMax, velXAccelerationCurve,
           velocityZCurve, thinAngleCurve, wideAngleCurve, laneDistance, pinGap, centerOfMass, ballMass,
           pinMass, ballScale, ballAngle, curPointerAngle, touchPosX, touchPosY, ballPosX, ballVelZMax,
           lineLength, PinSolution)
};

}
