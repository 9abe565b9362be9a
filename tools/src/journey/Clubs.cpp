#include "tools/src/journey/Clubs.h"

#include "engine/platform/Input.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/makers/services/TestStore.h"
#include "game/social/ClubRows.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/journey/Looks.h"
#include "tools/src/journey/Shop.h"

using namespace engine;
using namespace game;

namespace {

constexpr Look kJoinAndChat[] = {
    {"=social_tab_clubs", "clubs"},
    {"=club_no_restrictions"},
    {"join", "club-joined"},
    {"openChat", "club-chat"},
    {"send", "club-stamps"},
    {"pictures/EmojiPicture", "club-stamp-sent"},
    {"ChatOwn"}, // it is there
    {"send"},    // for another one, the last of all
};
constexpr Look kBenefits[] = {
    {"hide"},        {"benefits", "club-bonus"}, {"close"}, {"ClubMember", "club-member"},
    {"memberCount"}, // beside the bubble
};
constexpr Look kOpenChest[] = {{"openChest"}};
constexpr Look kQuit[] = {{"exit", "club-quit"}, {"ok", "club-left"}};
constexpr Look kCreateForm[] = {{"create", "club-founding"}, {"name"}};
constexpr Look kCreate[] = {
    {"sheet/create", "club-founded"}, {"manage", "club-managed"}, {"edit", "club-edit"}};

// The free one, and the one that is shared.
bool OpenChests(Stage& stage) {
    TestStore::Use({EPayment::Told});
    return LookAt(stage, kOpenChest) && OpenChest(stage, "club-chest") && LookAt(stage, kLeaveChest) &&
           LookAt(stage, kOpenChest) && OpenChest(stage, "club-gold") && LookAt(stage, kLeaveChest);
}

// A touch on the player's own row, among the members, offers to leave.
bool TouchOwnRow(Stage& stage) {
    const std::string& me = Module<UserInfoKeeper>::Instance()->userId;
    for (ClubMemberItem* row : UIManager::Instance().Owner().AllInChildren<ClubMemberItem>(false)) {
        if (row->Member().userId != me) continue;
        stage.Tap(row->Owner());
        stage.Run(1);
        return true;
    }
    return Fail(stage, "The player isn't among the club's members.");
}

bool FoundAnother(Stage& stage) {
    if (!TouchOwnRow(stage) || !LookAt(stage, kQuit) || !LookAt(stage, kCreateForm)) return false;
    Input::Type("Journeymen");
    stage.Run(1);
    return LookAt(stage, kCreate);
}

bool SendLastStamp(Stage& stage) {
    const Object* stamps = FindSeen("pictures");
    if (!stamps || stamps->Children().empty()) return Fail(stage, "There are no stamps.");
    stage.Tap(*stamps->Children().back());
    stage.Run(1);
    stage.TakePicture("club-other-stamp");
    return true;
}

}

bool SeeClubs(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::Social)) return false;
    stage.Run(1);
    return LookAt(stage, kJoinAndChat) && SendLastStamp(stage) && LookAt(stage, kBenefits) &&
           OpenChests(stage) && FoundAnother(stage);
}
