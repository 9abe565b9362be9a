#include "game/social/ClubHead.h"

#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/data/managers/ClubManager.h"
#include "game/ui/framework/PlayerName.h"

namespace game {

REGISTER_COMPONENT(ClubHead)

static std::string NoticeOf(const ClubDetail& club) {
    if (!club.clubAnnouncement.empty()) return club.clubAnnouncement;
    if (!club.clubIntroduce.empty()) return club.clubIntroduce;
    return LocalizeKey::Get("club_no_announcement");
}

void ClubHead::Show() {
    const auto& club = Clubs().CurClubInfo;
    if (!club) return;
    const ClubMember* leader = Clubs().GetClubLeader();
    emblem->SetSprite(GameResManager::GetClubSprite(club->clubIcon));
    name->SetText(club->clubName);
    president->SetText(leader ? PlayerName(*leader) : "");
    notice->SetText(NoticeOf(*club));
}

}
