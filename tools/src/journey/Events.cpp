#include "tools/src/journey/Events.h"

#include "engine/scene/Object.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/Offers.h"

namespace {

constexpr Look kRace[] = {
    {"race", "race"}, {"bigwin/play", "bet"}, {"plus", "bet-more"}, {"close"}, {"close"},
};
constexpr Look kCup[] = {{"right"}, {"right", "cup-card"}, {"=mode_cup_goal"}}; // at last, the card itself
constexpr Look kBackFromSearch[] = {{"close", "cup-entered"}, {"close"}};
constexpr Look kTreasure[] = {{"activity", "treasure"}};
constexpr Look kRing[] = {{"btnTen", "treasure-draw"}};
constexpr Look kBoard[] = {{"cells", "treasure-open"}}; // the chest in the middle
constexpr Look kPool[] = {{"change", "treasure-change"}, {"close"}};
constexpr Look kLeave[] = {{"close"}};

}

bool SeeEvents(Stage& stage) {
    if (!LookAt(stage, kRace) || !RefuseOffers(stage) || !LookAt(stage, kCup)) return false;
    const engine::Object* card = FindSeen("=mode_cup_goal");
    while (card && !card->FindDeep("play")) card = card->Parent();
    if (!card) return false;
    stage.Tap(*card->FindDeep("play"));
    stage.Run(1);
    stage.TakePicture("cup");
    const engine::Object* start = FindSeen("start");
    if (!start) return false;
    stage.Tap(*start);
    stage.Run(0.6f); // an opponent may come after a second
    stage.TakePicture("cup-search");
    return LookAt(stage, kBackFromSearch);
}

bool SeeTreasure(Stage& stage) {
    if (!LookAt(stage, kTreasure)) return false;
    if (FindSeen("viewOld/change") && !LookAt(stage, kPool)) return false;
    const bool isRing = FindSeen("btnTen");
    if (!(isRing ? LookAt(stage, kRing) : LookAt(stage, kBoard))) return false;
    constexpr int kMost = 30; // taps on what was won
    stage.Run(4);
    stage.TakePicture("treasure-won");
    for (int taps = 0; taps < kMost && FindSeen("rewards"); taps++) {
        stage.Tap(*FindSeen("rewards"));
        stage.Run(0.5f);
    }
    return LookAt(stage, kLeave);
}
