// The balls on a lane: the line-up of three from which each player chooses, and the ball in play with its
// trail, reflection and shadow. RegularBowlingScene owns it.
#pragma once
#include "game/core/audio/AudioManager.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/simulation/BallTrail.h"

namespace engine {
class Texture;
}

namespace game {

class RegularBowlingScene;

class BallController {
public:
    explicit BallController(RegularBowlingScene& scene) : scene(scene) {}

    void InitBall(const MatchInfoKeeper& keeper); // makes the player's balls, and reads all pictures

    // ---- choosing a ball

    // Lets a player's first three balls roll into their slots, or those of the opponent at `order` in their
    // list. False, and nothing changes, while that is unknown. `returned`: a ball that the player has put
    // back, which comes from where it lies.
    bool OnChooseBallEnter(EPlayer player, const MatchInfoKeeper& keeper, const std::vector<int>& order = {},
                           const std::optional<ChooseBowlingParam>& returned = {});
    void Tap(const BowlingBall& ball); // the player has touched it, and chooses it if it is offered
    // The ball in this slot rolls to the start spot, and the others leave.
    void ChooseBallConfirm(int index, EPlayer player, MatchInfoKeeper& keeper);
    void HideAllBall();

    // ---- the ball in play
    BowlingBall* bowlingBall() const { return current.Get(); } // null before the first
    std::optional<engine::Vec3> GetCurrentBallPosition() const;
    void ResetBall(); // to the start spot
    // During the swing: so many metres behind the place where it will be thrown, and above it.
    void SetBallPullThrowPosition(engine::Vec3 throwPos, float verticalDist, float ballHeight);
    void MoveBallToNearestGutter();
    bool IsBallTooSlow() const;

    // ---- what is seen
    void SetTrailVisible();         // the ribbon of BallTrail, for the throw that follows
    void BallTrailTrigger(bool on); // the trail that belongs to the model of some balls
    void Update();                  // once a frame: taps, reflections and shadows

private:
    struct Slot {
        EquipItem item;
        engine::Handle<BowlingBall> ball; // is there as long as the slot
        engine::Handle<BallTrail> trail;  // some have none
    };
    using LineUp = std::vector<Slot>;
    LineUp& LineUpOf(EPlayer player) { return lineUps[int(player)]; }

    void BallSetup(LineUp& lineUp, const std::vector<EquipItem>& balls);
    void SetupBallTrail(Slot& slot);
    // Gives the ball its mass and size. `opponent`: whose ball it is; null for the player's.
    void ApplyBallParam(const Slot& slot, const PlayerInfoInMatch* opponent = nullptr);
    engine::Vec3 SpotOf(const BowlingBall& ball) const;
    void RollIn(const Slot& slot, engine::Vec3 from, engine::Vec3 to);
    void RollAway(engine::Object& ball);
    void RollToStart(const BowlingBall& ball, bool isLocal); // `isLocal`: the player's, not the opponent's
    void UpdateTaps();

    RegularBowlingScene& scene;
    std::vector<std::shared_ptr<engine::Texture>> pictures; // of both players' balls, so that no throw waits
    std::array<LineUp, 2> lineUps;
    engine::Handle<BowlingBall> current;
    SoundLoop rolling;                   // of the chosen ball
    engine::Handle<BowlingBall> pressed; // by a finger that is still down
};

}
