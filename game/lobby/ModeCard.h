// A card in the lobby's carousel (MatchModeWindow.cpp): a way to play, what is new there, and the way in.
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
    EModeType type;            // None: single levels
    const char *title, *stage; // the key of its name, and the layout of the 3D objects on the card
    const char* until;         // the key of what the time that is left lasts until
    bool hasHost;              // the mascot stands on it, with a ball
};

class ModeCard final : public View {
public:
    void Show(const Mode& shown); // once, before all others
    EModeType Type() const { return mode->type; }
    void Refresh(); // shows what the keepers know now, and asks the server for what has changed since
    void StandStill(bool stands) { stage->still = stands; } // at the edge, where hardly any of it is seen
    void OnLateUpdate() override;

private:
    // ---- what it tells
    void ShowNews();
    void ShowLadder();
    void ShowChallenge();
    void ShowLevels();
    void ShowTournament();
    void ShowFunPlay();
    void ShowHall(int scene);
    void ShowLane(const EloData& band); // for those who are in no league
    void ShowTimeLeft(Countdown time);

    // ---- what comes next
    void OnTimeOver();
    void AskWhatIsOpen();

    // ---- the way in
    void OnPlay();
    void OnLeague();
    void OnGuidePVP();
    void SoloPlay(int scene);

    // Until Show: of a card that developers look at by itself.
    static constexpr Mode kAlone{EModeType::None, "", "", "", true};
    const Mode* mode = &kAlone;
    Countdown untilChange; // of what is shown; over: that has changed, or the server hasn't told yet
    int shownLane = -1;    // a SceneConfigData; -1: none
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
