// The dock below the lobby (MainLobby.cpp): a tab for each page, with a red dot that counts what is new.
#pragma once
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/openings/LobbyTabs.h"

namespace game {

class LobbyDock final : public View {
public:
    static bool IsSocialOpen(); // the player has come far enough for friends or clubs

    TabBar& Tabs() const { return *tabs; }
    void Listen(); // from now on, the dots follow what happens; the dock hides and comes back when asked to
    void StopListening() { subscriptions.Clear(); }
    void ShowChosen(ELobbyPage page, bool animates); // brings the dock back, too, if it is hidden
    engine::RectTransform& Tab(ELobbyPage page) const {
        return *tabs->Owner().Children().at(std::size_t(page))->rect;
    }

    void UpdateShopDot();
    void UpdateEquipDot();
    void UpdateSocialDot();

private:
    void HideBottom() { SetHidden(true); }
    void ShowBottom() { SetHidden(false); }
    void SetHidden(bool hides);

    Part<> plate{this, "plate"}; // lies behind the chosen tab
    Part<TabBar> tabs{this, "tabs"};
    bool isHidden = false;
    Subscriptions subscriptions;
};

}
