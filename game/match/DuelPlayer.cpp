#include "game/match/DuelPlayer.h"

#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

namespace game {

REGISTER_COMPONENT(DuelPlayer)

void DuelPlayer::SetPlayer(const PlayerInfo& player) {
    Owner().Need<PlayerBadge>().SetPlayer(player);
    club->SetActive(player.clubInfo.has_value());
    if (!player.clubInfo) return;
    clubIcon->SetSprite(GameResManager::GetClubSprite(player.clubInfo->clubIcon));
    clubName->SetText(player.clubInfo->clubName);
    clubBonus->SetText(LocalizeKey::Format("club_buff_level", player.clubInfo->buffLevel));
}

}
