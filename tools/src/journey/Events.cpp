#include "tools/src/journey/Events.h"

#include "engine/scene/Object.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/Offers.h"

namespace {

constexpr Look kRace[] = {
    {"race", "race"}, {"bigwin/play", "bet"}, {"plus", "bet-more"}, {"close"}, {"close"},
};
constexpr Look kCupCard[] = {{"right"}, {"right", "cup-card"}, {"=mode_cup_goal"}}; // the text is on the card
constexpr Look kBackFromSearch[] = {{"close", "cup-entered"}, {"close"}};

// There are several games for treasures. Some let the player choose the main prize first.
constexpr Look kTreasure[] = {{"activity", "treasure"}};
constexpr Look kMainPrize[] = {{"change", "treasure-change"}, {"close"}};
constexpr Look kRing[] = {{"btnTen", "treasure-draw"}};
constexpr Look kBoard[] = {{"cells", "treasure-open"}}; // the chest in the middle
constexpr Look kLeave[] = {{"close"}};

// From its card among the lobby's modes.
bool SeeCup(Stage& stage) {
    if (!LookAt(stage, kCupCard)) return false;
    const engine::Object* card = FindSeen("=mode_cup_goal");
    while (card && !card->FindDeep("play")) card = card->Parent();
    if (!card) return Fail(stage, "The cup can't be played.");
    stage.Tap(*card->FindDeep("play"));
    stage.Run(1);
    stage.TakePicture("cup");
    const engine::Object* start = FindSeen("start");
    if (!start) return Fail(stage, "The cup has no start.");
    stage.Tap(*start);
    stage.Run(0.6f); // an opponent may come after a second
    stage.TakePicture("cup-search");
    return LookAt(stage, kBackFromSearch);
}

void PassTreasures(Stage& stage) {
    constexpr int kMostTaps = 30;
    for (int taps = 0; taps < kMostTaps; taps++) {
        const engine::Object* rewards = FindSeen("rewards");
        if (!rewards) return;
        stage.Tap(*rewards);
        stage.Run(0.5f);
    }
}

}

bool SeeEvents(Stage& stage) { return LookAt(stage, kRace) && RefuseOffers(stage) && SeeCup(stage); }

bool SeeTreasure(Stage& stage) {
    if (!LookAt(stage, kTreasure)) return false;
    if (FindSeen("viewOld/change") && !LookAt(stage, kMainPrize)) return false;
    const bool isRing = FindSeen("btnTen");
    const bool hasDrawn = isRing ? LookAt(stage, kRing) : LookAt(stage, kBoard);
    if (!hasDrawn) return false;
    stage.Run(4);
    stage.TakePicture("treasure-won");
    PassTreasures(stage);
    return LookAt(stage, kLeave);
}
