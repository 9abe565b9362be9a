#include "tools/src/journey/Rewards.h"

#include "game/makers/services/TestSocialNetwork.h"
#include "game/makers/services/TestVideos.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/src/journey/Looks.h"
#include "tools/src/journey/Shop.h"
#include "tools/stage/Offers.h"

using namespace game;

namespace {

// Each row is a touch, by the control's name or =TERM of its text, and a name for the picture after it.
constexpr Looks kGifts = {
    {"bonus"},
    {"=bonus_seven_days", "bonus-days"},
    {"reward", "bonus-double"},
    {"watch"}, // the first of five videos, which fill the chest
    {"rewards", "bonus-day"},
    {"=free_open", "bonus"},
    {"FreeReward/reward", "bonus-gift"},
    {"rewards"},
    {"FreeReward/watch"}, // coins
    {"rewards"},
    {"FreeReward/watch"}, // cash, and then twice more of it
    {"rewards", "bonus-cash"},
    {"watch"},
    {"rewards"},
    {"watch"},
    {"rewards", "bonus-taken"},
    {"videoChest/chest", "bonus-chest"},
    {"get"},
};
constexpr Looks kLinking = {{"linkChest/chest", "bonus-linking"}, {"close"}, {"bindFacebook"}};
constexpr Looks kWheels = {
    {"wheel", "wheel"},
    {"preview", "wheel-prizes"},
    {"close"},
    {"spin"},
    {"rewards", "wheel-spun"}, // once it has stopped
    {"free/other", "wheel-super"},
    {"spin"},
    {"rewards", "wheel-super-spun"},
    {"close"},
};

bool LeaveFor(Stage& stage, ELobbyPage page) { return TouchTabOf(stage, page) && RefuseOffers(stage); }

bool ScrollToLastGifts(Stage& stage) {
    const engine::Object *low = FindSeen("videoChest"), *high = FindSeen("FreeReward");
    if (!low || !high) return Fail(stage, "There are no gifts.");
    stage.Pull(Stage::MiddleOf(*low), Stage::MiddleOf(*high), 0.5f);
    stage.Release();
    stage.Run(1);
    return true;
}

bool TakeGifts(Stage& stage) {
    return LookAt(stage, kGifts) && OpenAndLeaveChest(stage, "bonus-chest") && ScrollToLastGifts(stage) &&
           LookAt(stage, kLinking) && OpenChest(stage, "bonus-linked") &&
           LookAt(stage, {{"all/close", "bonus-empty"}, {"close"}});
}

// The first one opens when the player comes back to the lobby.
bool SpinWheels(Stage& stage) {
    return RefuseOffers(stage) && LeaveFor(stage, ELobbyPage::Shop) &&
           LeaveFor(stage, ELobbyPage::LobbyPlay) && LookAt(stage, kWheels);
}

}

bool SeeRewards(Stage& stage) {
    if (!LeaveFor(stage, ELobbyPage::LobbyPlay)) return false;
    TestVideos::Use();
    SocialNetwork::Provide(std::make_unique<TestSocialNetwork>("Ada"));
    stage.Run(3);
    const bool hasSeen = TakeGifts(stage) && SpinWheels(stage);
    SocialNetwork::Provide(nullptr); // a Fault before this ends the whole journey
    TestVideos::End();
    return hasSeen;
}
