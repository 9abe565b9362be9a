#include "game/simulation/RegularCameraControl.h"

#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/Random.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

using engine::Object;
using engine::Quat;
using engine::Vec3;

REGISTER_COMPONENT(RegularCameraControl)
DEFINE_FIELDS(RegularCameraControl, initCam, chooseBallCam, localPrepareThrowCam, remotePrepareThrowCam,
              remoteMoveCam, resultCam, remoteResultCam, gutterCam, localStrikeShakeCam1, localStrikeCam2,
              remoteStrikeCam, localSpareCam1, localSpareCam2, remoteSpareCam, mixingCamera,
              ballMoveTargetGroup, gutterTrackTrans, gutterCamOffset)

namespace {

constexpr float kIntroFlight = 2.8f; // seconds from the pins to the bowler

// The view that was shown last is seen, of those that aren't hidden.
void Hide(std::initializer_list<engine::Handle<engine::CameraView>> views) {
    for (const auto& view : views) view->Owner().SetActive(false);
}
void LogView(const std::string& name) { GameLog::Log("remotePrepareThrow", "Func " + name); } // any view

// ---- how a long field is seen
constexpr Vec3 kFieldEye{0, 2.2f, -8}; // from the ball to the camera, in metres
constexpr float kFieldLens = 19;       // degrees, as all lenses
// If it begins before the usual rack, it is seen from above as a round begins, and while the pins fall.
constexpr engine::CameraPose kOverField{{0, 2.75f, 1.7f}, {}, 38}, kOverFall{{0, 2.6f, 3.9f}, {}, 44};
constexpr float kFieldPitch = 17.5f; // degrees

// In a narrow window the lens is wider, so that all balls to choose from are in the picture.
float FitChoice(float lens) {
    constexpr float kNarrowest = 0.46f;
    const float shape = float(engine::Screen::Width()) / float(engine::Screen::Height());
    return engine::ToDegrees(
        2 * std::atan(std::tan(engine::ToRadians(lens) / 2) * std::max(kNarrowest / shape, 1.f)));
}

}

void RegularCameraControl::OnAwake() {
    gutterInitPos = gutterTrackTrans->Position();
    localPrepareThrowCam->lens = Tuning().cameraInitFov;
}

void RegularCameraControl::OnLateUpdate() {
    if (!bowlingScene) return; // the lane may end first
    chooseBallCam->lens = FitChoice(SeesField() ? kFieldLens : Tuning().cameraInitFov);
    if (!mixingCamera->Owner().IsActive()) return;
    // The first of the two cameras goes along with the ball, the second stays behind. On a long field, the
    // first wouldn't see what falls behind the ball.
    constexpr float kShareOfFirst = 1.3f;
    if (SeesField()) {
        mixingCamera->weights = {0, 1};
        return;
    }
    const float progress = bowlingScene->GetCenterBallRatio();
    mixingCamera->weights = {progress * kShareOfFirst, 1 - progress};
}

bool RegularCameraControl::SeesField() const { return bowlingScene->Setup().isLongField; }
bool RegularCameraControl::StartsEarly() const { return bowlingScene->Setup().pinsBefore > 0; }

// Behind and above what it follows.
Vec3 RegularCameraControl::BehindBall() const {
    if (SeesField()) return kFieldEye;
    return {0, Tuning().cameraToBallUpDist, -Tuning().cameraToBallForwardDist};
}

bool RegularCameraControl::ClearShots() {
    bool seen = false;
    for (const View& view : {localStrikeShakeCam1, localStrikeCam2, localSpareCam1, localSpareCam2,
                             remoteSpareCam, remoteStrikeCam, gutterCam}) {
        if (view->Owner().IsActive()) seen = true;
        Hide({view});
    }
    return seen;
}

void RegularCameraControl::Reset(const Object& startPoint) {
    const GameConfiguration& config = Tuning();
    Owner().Need<engine::Camera>().lens = config.cameraInitFov;
    Owner().SetPosition(startPoint.Position() - startPoint.Forward() * config.cameraToBallForwardDist +
                        Vec3::Up() * config.cameraToBallUpDist);
    Owner().SetRotation(
        Quat::LookRotation(Quat::AngleAxis(config.cameraPitchAngle, Vec3::Right()) * startPoint.Forward()));
}

void RegularCameraControl::Init(Object& endPoint) {
    initCam->lookAt = endPoint;
    remoteResultCam->lookAt = endPoint;
    initCam->Owner().SetActive(true);
    if (!SeesField()) return;
    localPrepareThrowCam->lens = kFieldLens;
    if (!StartsEarly()) return;
    initCam->Owner().SetPosition(kOverField.position); // between the pins, their rows would flicker
    initCam->lens = kOverField.lens;
    resultCam->Owner().SetPosition(kOverFall.position);
    resultCam->lens = kOverFall.lens;
    resultCam->lookOffset = {};
}

void RegularCameraControl::EnterCinematic(Object& ball, Object& lookAt) {
    initCam->lookAt = lookAt;
    Hide({initCam});
    localPrepareThrowCam->blendSeconds = kIntroFlight;
    localPrepareThrowCam->followOffset = BehindBall();
    localPrepareThrowCam->lookAt = lookAt;
    localPrepareThrowCam->follow = ball;
    localPrepareThrowCam->Activate();
    LogView("EnterCinematic");
}

void RegularCameraControl::BackToPrepareCamera(EPlayer player) {
    Owner().Need<engine::CameraRig>().FinishBlend();
    const bool remote = player == EPlayer::RemotePlayer;
    (remote ? remotePrepareThrowCam : localPrepareThrowCam)->BringToTop();
    LogView(remote ? "BackToPrepareCamera remotePlayer" : "BackToPrepareCamera LocalPlayer");
    if (!SeesField() || !isRackNew) return;
    ClearShots(); // the next view is reached from above the pins
    Owner().SetPosition(kOverField.position);
    Owner().SetRotation(Quat::Euler({kFieldPitch, 0, 0}));
    Owner().Need<engine::Camera>().lens = kOverField.lens;
}

void RegularCameraControl::OnNewRack() {
    isRackNew = resultCam->Owner().IsActive() || remoteResultCam->Owner().IsActive() ||
                (SeesField() && mixingCamera->Owner().IsActive());
}

void RegularCameraControl::ShowBehindBall(View& view, Object& follow, Object& lookAt, Vec3 lookOffset) {
    // A flight back from close by would make dizzy; one away from a new rack would show the pins standing up.
    const bool wasCloseBy = ClearShots();
    const bool cuts = wasCloseBy || (isRackNew && !SeesField());
    isRackNew = false;
    Hide({remoteMoveCam, remotePrepareThrowCam, mixingCamera});
    view->blendSeconds = cuts ? 0 : -1; // -1: as all others
    view->followOffset = BehindBall();
    view->lookAt = lookAt;
    view->lookOffset = lookOffset;
    view->follow = follow;
    view->Activate();
}

void RegularCameraControl::ChooseBallCam(Object& follow, Object& lookAt) {
    const Vec3 ahead{0, 0, 5.5f}; // on a long field
    ShowBehindBall(chooseBallCam, follow, lookAt, SeesField() ? ahead : Tuning().ballTrackOffset);
    LogView("ChooseBallCam");
}

void RegularCameraControl::LocalPrepareThrow(Object& follow, Object& lookAt) {
    const Vec3 ahead{0, 0, 9};
    ShowBehindBall(localPrepareThrowCam, follow, lookAt, SeesField() ? ahead : Tuning().ballAdjustOffset);
    LogView("LocalPrepareThrow");
}

void RegularCameraControl::BowlingFollowBall(const Object& startPoint, Object& endPoint) {
    ballMoveTargetGroup->targets = {{endPoint, 4}, {bowlingScene->centerFollowBall, 1}};
    const Vec3 offset = SeesField() ? kFieldEye : Tuning().ballMoveCamOffset;
    const auto& parts = mixingCamera->Owner().Children();
    parts.at(0)->Need<engine::VirtualCamera>().follow = bowlingScene->centerFollowBall;
    parts.at(1)->SetPosition(startPoint.ToWorld(offset));
    mixingCamera->weights = {0, 1};
    Hide({localPrepareThrowCam});
    mixingCamera->Activate();
    LogView("BowlingFollowBall");
}

void RegularCameraControl::RemotePlayerPrepareThrow(Object& ball, const Object& startPoint,
                                                    Object& endPoint) {
    ClearShots();
    ballMoveTargetGroup->targets = {{ball, 1}, {endPoint, 1.2f}};
    Hide({resultCam, localPrepareThrowCam, mixingCamera, remoteMoveCam});
    // The camera jumps to the view, unless it is behind the bowler already, and glides on to its new place.
    constexpr float kNear = 3;
    const Vec3 from = remotePrepareThrowCam->Owner().Position();
    if ((Owner().Position() - from).Length() > kNear) {
        Owner().SetPosition(from);
        Owner().SetRotation(Quat::LookRotation((ball.Position() + endPoint.Position()) * 0.5f - from));
        Owner().Need<engine::Camera>().lens = remotePrepareThrowCam->lens;
    }
    remotePrepareThrowCam->Activate();
    LogView("RemotePlayerPrepareThrow");
    remotePrepareThrowCam->Owner().SetPosition(startPoint.ToWorld(-Tuning().remoteBallMoveCamOffset));
}

void RegularCameraControl::RemoteBallMoveCam(Object& ball, Object& endPoint) {
    ballMoveTargetGroup->targets = {{ball, 1}, {endPoint, 1.2f}};
    Hide({remotePrepareThrowCam});
    remoteMoveCam->follow = ball;
    remoteMoveCam->Activate();
    LogView("RemoteBallMoveCam");
}

void RegularCameraControl::EnterPinArea(EPlayer player, Object& endPoint) {
    if (SeesField() && !StartsEarly()) return; // all of it is seen already
    ballMoveTargetGroup->targets = {{endPoint, 1}};
    Hide({remoteMoveCam, mixingCamera});
    const bool remote = player == EPlayer::RemotePlayer;
    (remote ? remoteResultCam : resultCam)->Activate();
    LogView(remote ? "EnterPinArea RemotePlayer" : "EnterPinArea LocalPlayer");
}

void RegularCameraControl::EnterGutter(Object& ball, bool isLeft) {
    if (SeesField()) return;
    ballMoveTargetGroup->targets = {{ball, 1.5f}, {gutterTrackTrans, 1}}; // and the pins that it misses
    gutterTrackTrans->SetPosition(gutterInitPos +
                                  bowlingScene->Axes().right * (isLeft ? gutterCamOffset : -gutterCamOffset));
    Hide({mixingCamera});
    gutterCam->follow = ball;
    gutterCam->lookAt = ballMoveTargetGroup->Owner();
    gutterCam->Activate();
    LogView("EnterGutter");
}

void RegularCameraControl::ShowShot(const char* name, EPlayer player, Object& target, View& remote,
                                    View& first, View& second) {
    Hide({mixingCamera, remoteMoveCam});
    View shot = remote;
    if (player == EPlayer::LocalPlayer) shot = RandomBelow(2) == 1 ? second : first;
    shot->lookAt = target;
    shot->Activate();
    LogView(engine::Concat(name, ' ', shot->Owner().name));
}

void RegularCameraControl::StrikeCamera(EPlayer player, Object& target) {
    ShowShot("StrikeCamera", player, target, remoteStrikeCam, localStrikeShakeCam1, localStrikeCam2);
}

void RegularCameraControl::SpareCamera(EPlayer player, Object& target) {
    ShowShot("SpareCamera", player, target, remoteSpareCam, localSpareCam1, localSpareCam2);
}

}
