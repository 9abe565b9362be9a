#include "tools/src/journey/Clubs.h"

#include "engine/platform/Input.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/makers/services/TestStore.h"
#include "game/social/ClubRows.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/journey/Looks.h"
#include "tools/src/journey/Shop.h"

using namespace engine;
using namespace game;

namespace {

constexpr Looks kJoinAndChat = {
    {"=social_tab_clubs", "clubs"},
    {"=club_no_restrictions"},
    {"join", "club-joined"},
    {"openChat", "club-chat"},
    {"send", "club-stamps"},
    {"pictures/EmojiPicture", "club-stamp-sent"},
    {"ChatOwn"}, // it is there
    {"send"},    // for another one, the last of all
};
constexpr Looks kBenefits = {
    {"hide"},        {"benefits", "club-bonus"}, {"close"}, {"ClubMember", "club-member"},
    {"memberCount"}, // beside the bubble
};
constexpr Looks kQuitAndFound = {
    {"exit", "club-quit"}, {"ok", "club-left"}, {"create", "club-founding"}, {"name"}};
constexpr Looks kFounded = {
    {"sheet/create", "club-founded"}, {"manage", "club-managed"}, {"edit", "club-edit"}};

// The free chest, then the gold one, which the player buys.
bool OpenChests(Stage& stage) {
    TestStore::Use({EPayment::Told}); // stays for the chapter after this one, the goals
    return LookAt(stage, {{"openChest"}}) && OpenAndLeaveChest(stage, "club-chest") &&
           LookAt(stage, {{"openChest"}}) && OpenAndLeaveChest(stage, "club-gold");
}

// A touch on the player's own row, among the members, offers to leave.
bool TouchOwnRow(Stage& stage) {
    for (ClubMemberItem* row : UIManager::Instance().Owner().AllInChildren<ClubMemberItem>(false)) {
        if (row->Member().userId != Player().userId) continue;
        stage.TapAndWait(row->Owner(), 1);
        return true;
    }
    return Fail(stage, "The player isn't among the club's members.");
}

bool FoundAnother(Stage& stage) {
    if (!TouchOwnRow(stage) || !LookAt(stage, kQuitAndFound)) return false;
    Input::Type("Journeymen");
    stage.Run(1);
    return LookAt(stage, kFounded);
}

bool SendLastStamp(Stage& stage) {
    const Object* stamps = FindSeen("pictures");
    if (!stamps || stamps->Children().empty()) return Fail(stage, "There are no stamps.");
    stage.TapAndWait(*stamps->Children().back(), 1, "club-other-stamp");
    return true;
}

}

bool SeeClubs(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::Social)) return false;
    stage.Run(1);
    return LookAt(stage, kJoinAndChat) && SendLastStamp(stage) && LookAt(stage, kBenefits) &&
           OpenChests(stage) && FoundAnother(stage);
}
