// Shows a throw as a broadcast would: behind the ball, along with it, close to the pins. It chooses among the
// views of its layout; the rig beside it (CameraRig) moves the camera from view to view. RegularBowlingScene
// calls it, with the objects on the lane that should be seen.
#pragma once
#include "engine/render/CameraRig.h"
#include "game/data/keepers/MatchInfoKeeper.h"

namespace game {

class RegularBowlingScene;

class RegularCameraControl final : public engine::Component {
public:
    engine::Handle<RegularBowlingScene> bowlingScene; // set by its Build

    // At once behind the start spot, whatever view was seen.
    void Reset(const engine::Object& startPoint);
    // ---- the intro: the pins first, and then a flight back to the bowler
    void Init(engine::Object& endPoint);
    void EnterCinematic(engine::Object& ball, engine::Object& lookAt);
    // ---- before the throw
    void OnNewRack(); // as a turn begins: its first view comes at once, and nobody sees the pins stand up
    void BackToPrepareCamera(EPlayer player);
    void ChooseBallCam(engine::Object& follow, engine::Object& lookAt);
    void LocalPrepareThrow(engine::Object& follow, engine::Object& lookAt);
    void RemotePlayerPrepareThrow(engine::Object& ball, const engine::Object& startPoint,
                                  engine::Object& endPoint);
    // ---- along with the ball, in the player's throws and the opponent's
    void BowlingFollowBall(const engine::Object& startPoint, engine::Object& endPoint);
    void RemoteBallMoveCam(engine::Object& ball, engine::Object& endPoint);
    // ---- what it hits
    void EnterPinArea(EPlayer player, engine::Object& endPoint);
    void EnterGutter(engine::Object& ball, bool isLeft);
    void StrikeCamera(EPlayer player, engine::Object& target); // shown again from close by
    void SpareCamera(EPlayer player, engine::Object& target);

    void OnAwake() override;
    void OnLateUpdate() override;
    COMPONENT_FIELDS()

private:
    using View = engine::Handle<engine::VirtualCamera>;

    bool SeesField() const;   // pins stand all along the lane
    bool StartsEarly() const; // and begin far before the usual rack
    engine::Vec3 BehindBall() const;
    bool ClearShots(); // hides the views from close by; true if one was seen
    void ShowBehindBall(View& view, engine::Object& follow, engine::Object& lookAt, engine::Vec3 lookOffset);
    void ShowShot(const char* name, EPlayer player, engine::Object& target, View& remote, View& first,
                  View& second);

    // The layout sets all handles. The views follow each other like this:
    View initCam, chooseBallCam, localPrepareThrowCam; // the pins in the intro, then from behind the bowler
    engine::Handle<engine::MixingCamera> mixingCamera; // along with the ball
    View resultCam, gutterCam;                         // the pins that it hits, or the ball that misses them
    View remotePrepareThrowCam, remoteMoveCam, remoteResultCam;  // the same of the opponent's throw
    View localStrikeShakeCam1, localStrikeCam2, remoteStrikeCam; // fallen pins, from close by
    View localSpareCam1, localSpareCam2, remoteSpareCam;
    engine::Handle<engine::TargetGroup> ballMoveTargetGroup; // what most of them look at
    engine::Handle<engine::Object> gutterTrackTrans;
    float gutterCamOffset = 0.6f; // towards the middle of the lane
    engine::Vec3 gutterInitPos;
    bool isRackNew = false; // since the view that is seen; see OnNewRack
};

}
