// The lane of a play: builds rack and balls, sets them up for each round and throw, answers where the ball is
// and what has fallen, and chooses the camera's view. Play modes drive it; it knows none of them.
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
    // A lane and its cameras from their layouts, in the active scene.
    static RegularBowlingScene& Build(bool hasSideWalls = false);
    RegularBowlingScene();
    static RegularBowlingScene* Instance() {
        return dynamic_cast<RegularBowlingScene*>(BowlingSceneBase::Instance());
    }

    // ---- set by the play mode
    engine::Handle<RegularCameraControl> cameraController; // before Initialize
    std::optional<int> offeredBall;                        // the only slot that may be tapped
    std::function<std::optional<engine::Vec3>(int pin)>
        parsePinPos; // where a layout of its own puts the pins

    // ---- life: each calls back when it is done, or when it can't be
    void Initialize(const LaneSetup& setup, std::function<void()> onFinish,
                    std::function<void()> onFault = {});
    const LaneSetup& Setup() const { return setup; }
    void EnterCinematic(std::function<void()> onFinish, std::function<void()> onFault = {});

    // ---- rounds and throws
    void RoundSetup(EPlayer player);
    void RoundObstacleSetup(const LevelConfig& level, int round) { obstacles.Setup(level, round, geometry); }
    void ResetAll(); // every pin on its spot
    virtual void ResetPins(const PinList& standing);
    void ThrowSetup() { ballController.HideAllBall(); }
    virtual void PlayerChangePin(int newId);
    engine::Object& GetRemoveGutterCollider() const { return *removeGutterCollider; }
    PinController& Pins() { return pinController; }
    const PinController& Pins() const { return pinController; }
    BallController& Balls() { return ballController; }
    BowlingBall& bowlingBall() const;

    // ---- where things are
    const LaneGeometry& Geometry() const { return geometry; }
    const LaneAxes& Axes() const override { return geometry.axes; }
    bool IsPinFallen(const BowlingPin& pin) const override;
    bool IsPinLying(const BowlingPin& pin) const override;
    bool CanShowReflect(const BowlingPin& pin) const;
    bool IsBallEnterPinArea() const;
    bool IsBallEnterGutter() const { return geometry.IsInGutter(bowlingBall().Owner().Position()); }
    bool IsBallTooSlow() const { return ballController.IsBallTooSlow(); }
    bool IsBallExceedFloorEnd() const;
    float GetCenterBallRatio() const { return geometry.Progress(centerFollowBall->Position()); }
    engine::Handle<engine::Object> centerFollowBall; // level with the ball on the middle line

    // ---- the ball before the throw
    engine::Vec3 GetBallStartPosition() const { return geometry.startPoint; }
    // In metres from the middle, to the right: not normalized, whatever its name says.
    float GetBallHorizonNormalizePos() const { return geometry.Across(bowlingBall().Owner().Position()); }
    void SetBallPositionByHorizonPos(float across);
    static float SlideOfScreen(); // how far the ball goes for a finger that crosses an upright screen
    // One frame's way from wherever it is towards a place beside `from`.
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
    void StrikeImpluse();

    void OnAwake() override;
    void OnLateUpdate() override;
    COMPONENT_FIELDS()

protected:
    virtual engine::Task OnInitialize();
    virtual engine::Task EnterAnimation();

    PinController pinController{*this};
    BallController ballController{*this};
    AimDisplay aim;

private:
    void PlaceStartPoint();

    engine::Handle<engine::Object> startPoint, endPoint, floorEndPoint, removeGutterCollider;
    LaneSetup setup;
    LaneGeometry geometry;
    Obstacles obstacles;
};

}
