#include "tools/src/journey/Events.h"

#include "engine/scene/Object.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/Offers.h"

namespace {

constexpr Looks kRace = {
    {"race", "race"}, {"bigwin/play", "bet"}, {"plus", "bet-more"}, {"close"}, {"close"},
};

bool SeeCup(Stage& stage) {
    constexpr const char* kGoal = "=mode_cup_goal"; // a text on the card
    if (!LookAt(stage, {{"right"}, {"right", "cup-card"}, {kGoal}})) return false;
    const engine::Object* card = FindSeen(kGoal);
    while (card && !card->FindDeep("play")) card = card->Parent();
    if (!card) return Fail(stage, "The cup can't be played.");
    stage.TapAndWait(*card->FindDeep("play"), 1, "cup");
    const engine::Object* start = FindSeen("start");
    if (!start) return Fail(stage, "The cup has no start.");
    stage.TapAndWait(*start, 0.6f, "cup-search"); // an opponent may come after a second
    return LookAt(stage, {{"close", "cup-entered"}, {"close"}});
}

void PassTreasures(Stage& stage) {
    constexpr int kMostTaps = 30;
    for (int taps = 0; taps < kMostTaps; taps++) {
        const engine::Object* rewards = FindSeen("rewards");
        if (!rewards) return;
        stage.TapAndWait(*rewards, 0.5f);
    }
}

}

bool SeeEvents(Stage& stage) { return LookAt(stage, kRace) && RefuseOffers(stage) && SeeCup(stage); }

// There are several games for treasures. Some let the player choose the main prize first.
bool SeeTreasure(Stage& stage) {
    constexpr Look kDraw{"btnTen", "treasure-draw"}, kOpenMiddle{"cells", "treasure-open"};
    if (!LookAt(stage, {{"activity", "treasure"}})) return false;
    if (FindSeen("viewOld/change") && !LookAt(stage, {{"change", "treasure-change"}, {"close"}}))
        return false;
    if (!LookAt(stage, {FindSeen(kDraw.control) ? kDraw : kOpenMiddle})) return false;
    stage.Run(4);
    stage.TakePicture("treasure-won");
    PassTreasures(stage);
    return LookAt(stage, {{"close"}});
}
