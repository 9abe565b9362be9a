#include "tools/src/journey/Goals.h"

#include "game/makers/services/TestStore.h"
#include "tools/src/journey/Looks.h"
#include "tools/src/journey/Shop.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Offers.h"

using namespace engine;
using namespace game;

namespace {

constexpr Looks kSeasonPass = {
    {"token", "season-pass"},
    {"PassLevel/free", "season-pass-collected"},
    {"header"}, // past what was collected
    {"buy", "season-pass-offer"},
    {"bottom/buy", "season-pass-bought"},
    {"close"},
    {"award"}, // which collects all
};
constexpr Looks kEndOfPass = {
    {"all/close", "season-pass-all"}, {"header"}, {"boxJump", "season-pass-end"}, {"close"}};
constexpr Looks kAchievements = {
    {"menu/entrance", "menu"},
    {"bubble/achievements", "achievements"},
    {"Achievement/get", "achievement-collected"},
    {"title"}, // past what was collected
    {"close"},
};
constexpr Looks kSettings = {{"menu/entrance"},
                             {"bubble/settings", "settings"},
                             {"language", "settings-language"},
                             {"close"},
                             {"close"}};

// The lobby may ask what players think of it.
bool RefuseQuestions(Stage& stage) {
    const auto isAsked = [] { return IsInFront(EWindow::Quest); };
    for (int asked = 0; stage.RunUntil(isAsked, 3); asked++) {
        if (asked == 5) return Fail(stage, "The questions have no end.");
        if (!LookAt(stage, {{"close"}})) return false;
    }
    return true;
}

}

bool SeeGoals(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::LobbyPlay)) return false;
    const InUse<TestStore> store;
    return LookAt(stage, kSeasonPass) && OpenChest(stage, "season-pass-chest") && LookAt(stage, kEndOfPass) &&
           RefuseQuestions(stage) && RefuseOffers(stage) && LookAt(stage, kAchievements) &&
           RefuseOffers(stage) && LookAt(stage, kSettings) && RefuseOffers(stage);
}
