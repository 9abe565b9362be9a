// The ball rolls until its throw is over.
#pragma once
#include "game/core/audio/AudioManager.h"
#include "game/play/RegularPlay.h"

namespace game {

class BowlingMovementState : public StateBase {
public:
    void SetPaused(bool paused); // only what is heard

protected:
    void OnEnter() override;
    void OnExit() override;
    void StopRollingSound();

    RegularPlay& Play() const { return dynamic_cast<RegularPlay&>(*owner()); }
    RegularBowlingScene& Lane() const { return Play().Lane(); }

private:
    SoundHandle rolling;
};

}
