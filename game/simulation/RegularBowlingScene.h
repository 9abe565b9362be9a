// The visible lane of a play: builds rack and balls, sets them up for each round and throw, answers where the
// ball is and what has fallen, and chooses the camera's view. Plays (game/play) drive it.
#pragma once
#include "game/simulation/AimDisplay.h"
#include "game/simulation/BallController.h"
#include "game/simulation/BowlingSceneBase.h"
#include "game/simulation/LaneSetup.h"
#include "game/simulation/Obstacles.h"
#include "game/simulation/PinController.h"
#include "game/simulation/RegularCameraControl.h"

namespace game {

class RegularBowlingScene : public BowlingSceneBase {
public:
    // Makes a lane and its cameras from their layouts, in the active scene.
    static RegularBowlingScene& Build(bool hasSideWalls = false);
    static RegularBowlingScene* Instance() { // the loaded lane; null without one
        return dynamic_cast<RegularBowlingScene*>(BowlingSceneBase::Instance());
    }
    engine::Handle<RegularCameraControl> cameraController; // since Build

    // ---- what the play may set before Initialize
    std::optional<int> offeredBall; // the only slot of the line-up that may be tapped; empty: all of them
    // Where each pin stands, if it isn't the usual triangle; gives nothing for a pin that has no place.
    std::function<std::optional<engine::Vec3>(int pin)> parsePinPos;

    // ---- the beginning: first balls and pins are made, then the intro is shown. Each step is taken once,
    // and calls `onFinish` when it is done, or `onFault` if that fails.
    void Initialize(const LaneSetup& setup, std::function<void()> onFinish,
                    std::function<void()> onFault = {});
    const LaneSetup& Setup() const { return setup; }
    void EnterCinematic(std::function<void()> onFinish, std::function<void()> onFault = {});

    // ---- rounds and throws
    void RoundSetup(EPlayer player); // hides balls; that player's pins, but with the weight of one's own
    void RoundObstacleSetup(const LevelConfig& level, int round) { obstacles.Setup(level, round, geometry); }
    void ResetAll(); // every pin on its spot
    void ThrowSetup() { ballController.HideAllBall(); }
    void ResetPins(const PinList& standing) { pinController.ResetPins(standing); } // the others leave
    void PlayerChangePin(int newId); // to those that Match() has for the player by now
    // A marker whose two children stand where a ball in a gutter may still go: see SetGutterMoveLimit.
    engine::Object& GetRemoveGutterCollider() const { return *removeGutterCollider; }
    PinController& Pins() { return pinController; }
    const PinController& Pins() const { return pinController; }
    BallController& Balls() { return ballController; }
    BowlingBall& bowlingBall() const; // in play; a fault without one

    // ---- where things are
    const LaneGeometry& Geometry() const { return geometry; }
    const LaneAxes& Axes() const override { return geometry.axes; }
    bool IsPinFallen(const BowlingPin& pin) const override { return IsDown(pin, setup.uprightPin); }
    bool IsPinLying(const BowlingPin& pin) const override { return IsDown(pin, 0.4f); }
    bool CanShowReflect(const BowlingPin& pin) const; // it is above the lane, which mirrors it
    bool IsBallEnterPinArea() const;
    bool IsBallEnterGutter() const { return geometry.IsInGutter(bowlingBall().Owner().Position()); }
    bool IsBallTooSlow() const { return ballController.IsBallTooSlow(); }
    bool IsBallExceedFloorEnd() const;
    float GetCenterBallRatio() const { return geometry.Progress(centerFollowBall->Position()); }
    engine::Handle<engine::Object> centerFollowBall; // on the lane's middle line, as far along it as the ball

    // ---- the ball before the throw
    engine::Vec3 GetBallStartPosition() const { return geometry.startPoint; }
    // In metres from the middle, to the right: not normalized, whatever its name says.
    float GetBallHorizonNormalizePos() const { return geometry.Across(bowlingBall().Owner().Position()); }
    void SetBallPositionByHorizonPos(float across);
    static float SlideOfScreen(); // metres that the ball slides for a finger that crosses an upright screen
    // Slides the ball by one frame's way towards a place that lies `horizonMove` metres to the right of
    // `from`.
    void HorizonMoveBall(engine::Vec3 from, float horizonMove);
    void PreviewBallArc(const ThrowParam& thrown);
    void HideBallArcLine() { aim.HideLine(); }
    void ShowRemoteDragHand(engine::Vec2 ratio);
    void HideRemoteDragHand() { aim.HideHand(); }

    // ---- views
    void ResetCamera() { cameraController->Reset(*startPoint); }
    void GobackToPrepareCamera(EPlayer player) { cameraController->BackToPrepareCamera(player); }
    void CameraChooseBall() { cameraController->ChooseBallCam(*startPoint, *startPoint); }
    void CameraHorizonFollowBall() {
        cameraController->LocalPrepareThrow(bowlingBall().Owner(), *startPoint);
    }
    void CameraFollowBall() { cameraController->BowlingFollowBall(*startPoint, *endPoint); }
    void RemotePlayerPrepareThrowBallCam() {
        cameraController->RemotePlayerPrepareThrow(*startPoint, *startPoint, *endPoint);
    }
    void RemotePlayerThrowBallCam() { cameraController->RemoteBallMoveCam(bowlingBall().Owner(), *endPoint); }
    void BallEnterPinAreaCinematic(EPlayer player) { cameraController->EnterPinArea(player, *endPoint); }
    void BallEnterGutterCinematic();
    void StrikeCinematic(EPlayer player) { cameraController->StrikeCamera(player, *endPoint); }
    void SpareCinematic(EPlayer player) { cameraController->SpareCamera(player, *endPoint); }
    void StrikeImpluse(); // shakes the camera

    void OnAwake() override;
    void OnLateUpdate() override;
    COMPONENT_FIELDS()

private:
    void PlaceStartPoint(); // and finds out the lane's geometry
    engine::Task OnInitialize();
    engine::Task EnterAnimation();
    bool IsDown(const BowlingPin& pin, float upright) const; // see LaneSetup::uprightPin

    engine::Handle<engine::Object> startPoint, endPoint, floorEndPoint, removeGutterCollider; // by its layout
    LaneSetup setup;
    LaneGeometry geometry;
    PinController pinController{*this};
    BallController ballController{*this};
    AimDisplay aim;
    Obstacles obstacles;
};

}
