// The labels below the three balls that the player may choose from. They come and go by themselves.
#pragma once
#include "game/core/signal/SignalMgr.h"
#include "game/play/battle/BallInfoTracker.h"

namespace game {

// Shows the words that ask the player to choose a ball. They float up and down.
void ShowChooseTip(engine::Object& words);

class BallLabels final : public View {
public:
    void Hide();

    void OnEnable() override;
    void OnDisable() override { subscriptions.Clear(); }

private:
    void OnChooseBallEnter(const std::vector<EquipItem>& items, const std::vector<BowlingBall*>& balls);
    std::array<BallInfoTracker*, 3> Labels() const { return {first.Get(), second.Get(), third.Get()}; }

    Part<BallInfoTracker> first{this, "ball1"}, second{this, "ball2"}, third{this, "ball3"};
    Subscriptions subscriptions;
};

}
