// A way to play, in the lobby's carousel.
#pragma once
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ObjectView.h"
#include "engine/canvas/Text.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/UICommonItemView_S.h"
#include "game/ui/openings/MainLobbyWindowData.h"

namespace game {

struct EloData;

struct Mode {
    EModeType type;
    const char *title, *stage;
    bool hasHost; // the mascot, with a ball
};

class ModeCard final : public View {
public:
    void Show(const Mode& shown);
    void Refresh();
    void CatchUp(); // with what has ended while the lobby was out of sight, or the line away
    void StandStill(bool stands) { stage->still = stands; } // at the edge, where hardly any of it is seen
    void OnLateUpdate() override;

private:
    void ShowNews();
    void ShowLadder();
    void ShowChallenge();
    void ShowLevels();
    void ShowTournament();
    void ShowFunPlay();
    void AskForFunPlay();
    void ShowHall(int scene);
    void ShowLane(const EloData& band); // for those who are in no league
    void ShowSeasonTime();
    void ShowTimeLeft(Countdown time);
    void OnTimeOver();
    void OnPlay();
    void OnLeague();
    void OnGuidePVP();
    void SoloPlay(int scene);

    const Mode* mode = nullptr;
    int shownLane = -1;
    Part<> host{this, "host"}, ballShadow{this, "ballShadow"}, season{this, "season"}, prizes{this, "prizes"},
        classic{this, "classic"}, shapes{this, "shapes"}, price{this, "price"};
    Part<engine::Text> title{this, "title"}, name{this, "name"}, note{this, "note"}, until{this, "until"},
        fee{this, "fee"};
    Part<engine::Image> picture{this, "picture"}, badge{this, "badge"}, miniMap{this, "miniMap"};
    Part<engine::ObjectView> stage{this, "stage"};
    Part<CountdownLabel> left{this, "remaining"};
    Part<UICommonItemView_S> firstPrize{this, "prize"}, secondPrize{this, "equipment"};
    Part<engine::Button> play{this, "play", &ModeCard::OnPlay}, league{this, "info", &ModeCard::OnLeague};
    Subscriptions subscriptions;
};

}
