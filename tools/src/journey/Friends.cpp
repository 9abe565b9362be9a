#include "tools/src/journey/Friends.h"

#include "engine/base/Text.h"
#include "engine/platform/Input.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/Offers.h"

using namespace engine;
using namespace game;

namespace {

constexpr Look kFriends[] = {
    {"FriendRequest/accept", "friend-accepted"},
    {"giveAll", "friends-given"},
    {"Friend/give"},
    {"search"},
};
constexpr Look kSearched[] = {
    {"find", "friend-found"},           {"closeResults"},         {"Friend/avatar"},
    {"menu/remove", "friend-removing"}, {"ok", "friend-removed"},
};
constexpr Look kMyself[] = {
    {"topbar/player"},
    {"chooseAvatar", "pictures"},
    {"list/ChooseAvatar", "picture-chosen"},
    {"change", "picture-changed"},
    {"close"},
    {"rename"},
};
constexpr Look kLetter[] = {{"topbar/mail"}, {"MailItem", "letter"}, {"close"}, {"close", "letter-read"}};
constexpr Look kRenamed[] = {{"ratings", "renamed"}, {"close"}};
constexpr Look kSounds[] = {
    {"menu/entrance"}, {"bubble/settings"}, {"music/switch", "no-music"},
    {"close"},         {"menu/entrance"},   {"bubble/settings", "still-no-music"},
    {"music/switch"},  {"close"},
};

}

bool SeeFriends(Stage& stage) {
    if (!LookAt(stage, kFriends)) return false;
    const int me = ParseNumber<int>(Module<UserInfoKeeper>::Instance()->userId).value();
    Input::Type(std::to_string(me + 1)); // the number of the player who came next
    stage.Run(1);
    return LookAt(stage, kSearched);
}

bool SeeMyself(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::LobbyPlay)) return false;
    if (!RefuseOffers(stage) || !LookAt(stage, kMyself)) return false;
    Input::Type("Ada");
    stage.Run(1);
    return LookAt(stage, kRenamed) && LookAt(stage, kLetter) && LookAt(stage, kSounds);
}
