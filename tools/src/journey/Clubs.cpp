#include "tools/src/journey/Clubs.h"

#include "engine/platform/Input.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/makers/services/TestStore.h"
#include "game/social/ClubRows.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/journey/FirstDays.h"
#include "tools/src/journey/Looks.h"
#include "tools/src/journey/Shop.h"

using namespace engine;
using namespace game;

namespace {

constexpr Look kClub[] = {
    {"=social_tab_clubs", "clubs"},
    {"=club_no_restrictions"},
    {"join", "club-joined"},
    {"openChat", "club-chat"},
    {"send", "club-stamps"},
    {"pictures/EmojiPicture", "club-stamp-sent"},
    {"ChatOwn"}, // it is there
    {"send"},
};
constexpr Look kBenefits[] = {
    {"hide"},        {"benefits", "club-bonus"}, {"close"}, {"ClubMember", "club-member"},
    {"memberCount"}, // beside the bubble
};
constexpr Look kOpen[] = {{"openChest"}};
constexpr Look kDone[] = {{"all/close"}};
constexpr Look kQuit[] = {{"exit", "club-quit"}, {"ok", "club-left"}};
constexpr Look kFound[] = {{"create", "club-founding"}, {"name"}};
constexpr Look kFounded[] = {
    {"sheet/create", "club-founded"}, {"manage", "club-managed"}, {"edit", "club-edit"}};

// The free one, and the one that is shared.
bool OpenChests(Stage& stage) {
    TestStore::Use({EPayment::Told});
    return LookAt(stage, kOpen) && OpenChest(stage, "club-chest") && LookAt(stage, kDone) &&
           LookAt(stage, kOpen) && OpenChest(stage, "club-gold") && LookAt(stage, kDone);
}

bool FoundAnother(Stage& stage) {
    const std::string& me = Module<UserInfoKeeper>::Instance()->userId;
    for (ClubMemberItem* row : UIManager::Instance().Owner().AllInChildren<ClubMemberItem>(false))
        if (row->Member().userId == me) {
            stage.Tap(row->Owner());
            break;
        }
    stage.Run(1);
    if (!LookAt(stage, kQuit) || !LookAt(stage, kFound)) return false;
    Input::Type("Journeymen");
    stage.Run(1);
    return LookAt(stage, kFounded);
}

}

bool SeeClubs(Stage& stage) {
    if (!GoTo(stage, ELobbyPage::Social)) return false;
    stage.Run(1);
    if (!LookAt(stage, kClub)) return false;
    stage.Tap(*FindSeen("pictures")->Children().back());
    stage.Run(1);
    stage.TakePicture("club-other-stamp");
    return LookAt(stage, kBenefits) && OpenChests(stage) && FoundAnother(stage);
}
