// Milestones that tell which advertisement brought lasting players. Most are told once for each installation.
#pragma once
#include "game/core/providers/AttributionEvents.h"

namespace game {

class AdjustHelper : public AdjustWrapper {
public:
    static void OnPurchase(float price); // US dollars, once the server has verified it
    static void OnLogin();
    static void OnFinishTutorial();
    static void OnBattleFinish();
    static void OnBindFacebook();
    static void OnWatchVideo();              // up to its reward
    static void OnActiviteAdCount();         // one has closed, on the player's first day
    static void OnAmericaAreaWatchAdCount(); // the same, for players there
};

}
