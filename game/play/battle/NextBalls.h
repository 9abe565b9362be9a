// The player's balls, to look at while the opponent throws. A tap picks the one for the next throw.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/ui/framework/View.h"

namespace game {

class NextBalls final : public View {
public:
    void OnEnable() override;
    void OnDisable() override { subscriptions.Clear(); }

private:
    void OnPlayerRoundEnter(EPlayer player);
    void Show();
    void Leave();
    template <int place> void Pick() { Mark(place); }
    void Mark(std::optional<int> place);

    Part<engine::CanvasGroup> panel{this, "offer"};
    Part<engine::Button> first{this, "next1", &NextBalls::Pick<0>},
        second{this, "next2", &NextBalls::Pick<1>}, third{this, "next3", &NextBalls::Pick<2>};
    Subscriptions subscriptions;
};

}
