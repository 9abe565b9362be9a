// The balls on a lane: the line-up from which each player chooses, and the ball in play with its trail,
// reflection and shadow.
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
    ~BallController() { StopRollingSound(); }

    void InitBall(const MatchInfoKeeper& keeper);

    // Lays out a player's first three balls, those at `order` of the opponent's. `returned` is one that goes
    // back into its slot from where it is. False, and nothing changes, while the opponent's order is unknown.
    bool OnChooseBallEnter(EPlayer player, const MatchInfoKeeper& keeper, const std::vector<int>& order = {},
                           const std::optional<ChooseBowlingParam>& returned = {});
    void Tap(const BowlingBall& ball); // by the player, who chooses it if it is offered
    // The chosen ball rolls to the start spot, the others leave.
    void ChooseBallConfirm(int index, EPlayer player, MatchInfoKeeper& keeper);
    void HideAllBall();

    BowlingBall* bowlingBall() const { return current.Get(); } // in play; null before the first
    std::optional<engine::Vec3> GetCurrentBallPosition() const;
    void ResetBall(); // to the start spot
    // During the swing: so far behind and above where it will be thrown.
    void SetBallPullThrowPosition(engine::Vec3 throwPos, float verticalDist, float ballHeight);
    void MoveBallToNearestGutter();
    bool IsBallTooSlow() const;

    void SetTrailVisible();
    void BallTrailTrigger(bool on); // of the ball's own effect
    // Once a frame: taps, reflections and shadows.
    void Update();

private:
    struct Slot {
        EquipItem item;
        engine::Handle<BowlingBall> ball;
        engine::Handle<BallTrail> trail;
    };
    using LineUp = std::vector<Slot>;
    LineUp& LineUpOf(EPlayer player) { return lineUps[int(player)]; }

    void BallSetup(LineUp& lineUp, const std::vector<EquipItem>& balls);
    void SetupBallTrail(Slot& slot);
    // Mass and size; `opponent` if it's theirs.
    void ApplyBallParam(const Slot& slot, const PlayerInfoInMatch* opponent = nullptr);
    void StopRollingSound();
    void UpdateTaps();

    RegularBowlingScene& scene;
    std::array<LineUp, 2> lineUps;
    engine::Handle<BowlingBall> current;
    SoundLoop rolling;                                      // of the chosen ball
    engine::Handle<BowlingBall> pressed;                    // by a finger that is still down
    std::vector<std::shared_ptr<engine::Texture>> pictures; // of both players' balls, so that no throw waits
};

}
