// The ten-pin score card, which can slide out of the way.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/play/battle/UIScoreRow.h"

namespace game {

class UIRoundPanel final : public View {
public:
    enum class Card { Match, Level, Named }; // of two players; of one; the same with picture and name
    void SetupPanel(int rounds, Card kind);  // empty
    UIScoreRow& Row(EPlayer player) { return player == EPlayer::LocalPlayer ? *local : *remote; }
    void MarkRound(int current, EPlayer thrower);

    void ShowPanel() { Slide(true); }
    void HidePanel() { Slide(false); }

    COMPONENT_FIELDS()

private:
    void Slide(bool show);

    float itemInterval = 190; // the most that a round takes
    bool isShowing = true;

    Part<engine::CanvasGroup> card{this, "card"};
    Part<> labels{this, "labels"};
    Part<UIScoreRow> local{this, "local"}, remote{this, "remote"};
    Part<engine::Button> open{this, "open", &UIRoundPanel::ShowPanel},
        close{this, "close", &UIRoundPanel::HidePanel};
};

}
