#include "game/ui/battle/BattlePlayerPanel.h"

#include "game/data/resources/GameResManager.h"
#include "game/ui/framework/AvatarCacher.h"
#include "game/ui/framework/GameUtil.h"

namespace game {

REGISTER_COMPONENT(BattlePlayerPanel)

void BattlePlayerPanel::SetPlayer(const PlayerInfo& player) {
    name->SetText(player.GetDisplayName());
    nation->SetSprite(GameResManager::GetNationSprite(player.nationId));
    elo->SetSprite(GameResManager::GetEloIcon(player.eloScore));
    rating->SetText(GameUtil::GetEloScoreString(player.eloScore));
    avatar->SetSprite(GameResManager::GetDefaultAvatarSprite());
    AvatarCacher::Instance().GetPlayerAvatar(
        player, engine::Guarded(this, [this](const std::string&, const AvatarPicture& picture) {
            picture.ShowOn(*avatar);
        }));
    HideCountdown();
}

void BattlePlayerPanel::SetCountdown(float ratio) {
    countdown->Owner().SetActive(true);
    countdown->fill = ratio;
}

}
