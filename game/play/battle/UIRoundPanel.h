// The ten-pin score card over the lane, with a row for each player. It can slide out of the way.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/play/battle/UIScoreRow.h"

namespace game {

inline constexpr EPlayer kBothPlayers[]{EPlayer::LocalPlayer, EPlayer::RemotePlayer};

class UIRoundPanel final : public View {
public:
    enum class Card {
        Match, // two players
        Level, // one player
        Named  // one player, with picture and name: for drunk bowling
    };
    void SetupPanel(int rounds, Card kind); // makes an empty card
    UIScoreRow& Row(EPlayer player) { return player == EPlayer::LocalPlayer ? *local : *remote; }
    void MarkRound(int current, EPlayer thrower); // the round that is played now, from 1

    void ShowPanel() { Slide(true); }
    void HidePanel() { Slide(false); }

    COMPONENT_FIELDS()

private:
    void Slide(bool show);

    float itemInterval = 190; // the width of a round, or less if there are many

    Part<engine::CanvasGroup> card{this, "card"};
    Part<> labels{this, "labels"};
    Part<UIScoreRow> local{this, "local"}, remote{this, "remote"};
    Part<engine::Button> open{this, "open", &UIRoundPanel::ShowPanel},
        close{this, "close", &UIRoundPanel::HidePanel};
};

}
