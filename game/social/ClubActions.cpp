/*
 * Serves the club pages with the club config row, the head that stands above the club, and a short
 * tip. None of it keeps state of its own: the texts come from the ClubDetail passed in, the
 * president from Clubs().
 */
#include "game/social/ClubActions.h"

#include "common/tables/RewardTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/managers/ClubManager.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/UIManager.h"

namespace game {

// Without a row in the table the caller gets a default-built one, so the reference can be read
// without a check.
const ClubConfigData& ClubConfig() {
    static const ClubConfigData kNone;
    const ClubConfigData* config = Tables().ClubConfig();
    return config ? *config : kNone;
}

// The announcement wins over the introduction; a fixed localized line stands in when both are
// empty.
static std::string NoticeOf(const ClubDetail& club) {
    if (!club.clubAnnouncement.empty()) return club.clubAnnouncement;
    if (!club.clubIntroduce.empty()) return club.clubIntroduce;
    return LocalizeKey::Get("club_no_announcement");
}

void ShowClubHead(const ClubDetail& club, engine::Image& emblem, engine::Text& name, engine::Text& president,
                  engine::Text& notice) {
    // The leader comes from Clubs(), not from `club`, so `club` must be the player's own. Without
    // a leader the president's text is emptied.
    const ClubMember* leader = Clubs().GetClubLeader();
    emblem.SetSprite(GameResManager::GetClubSprite(club.clubIcon));
    name.SetText(club.clubName);
    president.SetText(leader ? PlayerName(*leader) : "");
    notice.SetText(NoticeOf(club));
}

void Tip(const std::string& text) { UIManager::Instance().ShowTip(text, true); }

}
