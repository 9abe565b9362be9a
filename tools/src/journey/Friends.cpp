#include "tools/src/journey/Friends.h"

#include "engine/base/Text.h"
#include "engine/platform/Input.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/Offers.h"

using namespace engine;
using namespace game;

namespace {

constexpr Looks kFriends = {
    {"FriendRequest/accept", "friend-accepted"}, {"giveAll", "friends-given"}, {"Friend/give"}, {"search"}};
constexpr Looks kSearched = {
    {"find", "friend-found"},           {"closeResults"},         {"Friend/avatar"},
    {"menu/remove", "friend-removing"}, {"ok", "friend-removed"},
};
constexpr Looks kMyself = {
    {"topbar/player"},
    {"chooseAvatar", "pictures"},
    {"list/ChooseAvatar", "picture-chosen"},
    {"change", "picture-changed"},
    {"close"},
    {"rename"},
};
constexpr Looks kRenamed = {{"ratings", "renamed"}, {"close"}};
constexpr Looks kLetter = {{"topbar/mail"}, {"MailItem", "letter"}, {"close"}, {"close", "letter-read"}};
constexpr Looks kSounds = {
    {"menu/entrance"}, {"bubble/settings"}, {"music/switch", "no-music"},
    {"close"},         {"menu/entrance"},   {"bubble/settings", "still-no-music"},
    {"music/switch"},  {"close"},
};

}

bool SeeFriends(Stage& stage) {
    if (!LookAt(stage, kFriends)) return false;
    const int me = ParseNumber<int>(Player().userId).value();
    Input::Type(std::to_string(me + 1)); // the number of the player who came next
    stage.Run(1);
    return LookAt(stage, kSearched);
}

bool SeeMyself(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::LobbyPlay) || !RefuseOffers(stage) || !LookAt(stage, kMyself)) return false;
    Input::Type("Ada");
    stage.Run(1);
    return LookAt(stage, kRenamed) && LookAt(stage, kLetter) && LookAt(stage, kSounds);
}
