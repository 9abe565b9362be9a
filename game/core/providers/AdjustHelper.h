// Milestones that the attribution service is told of, so that it knows which advertisement has brought
// players who stay and pay. Most are told once for each installation.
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
    static void OnWatchVideo();              // the player has earned a video's reward
    static void OnActiviteAdCount();         // a video was closed on the player's first day
    static void OnAmericaAreaWatchAdCount(); // the same; only called in America
};

}
