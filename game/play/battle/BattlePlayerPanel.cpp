#include "game/play/battle/BattlePlayerPanel.h"

#include "game/data/GameResManager.h"
#include "game/ui/framework/AvatarCacher.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

namespace game {

REGISTER_COMPONENT(BattlePlayerPanel)

void ShowAvatar(const PlayerInfo& player, engine::Image& image) {
    image.SetSprite(GameResManager::GetDefaultAvatarSprite());
    const auto show = [&image](const std::string&, const AvatarPicture& picture) { picture.ShowOn(image); };
    AvatarCacher::Instance().GetPlayerAvatar(player, engine::Guarded(&image, show));
}

void BattlePlayerPanel::SetPlayer(const PlayerInfo& player) {
    Owner().Need<PlayerBadge>().SetPlayer(player);
    HideCountdown();
}

void BattlePlayerPanel::SetCountdown(float ratio) {
    countdown->Owner().SetActive(true);
    countdown->fill = ratio;
}

}
