#include "game/social/ChooseAvatarItemView.h"

#include "engine/render/Texture.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/PerttyManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ChooseAvatarItemView)

void ChooseAvatarItemView::SetAvatarId(int id) {
    constexpr Color kLockedTint{0.49f, 0.47f, 0.53f, 1};
    if (id == kSocialPicture)
        picture->SetTexture(Player().facebookAvatar);
    else
        picture->SetSprite(GameResManager::GetAvatarSprite(id));
    const bool isLocked = Perks().IsCanNotUseSpecialAvatar(id);
    picture->color = isLocked ? kLockedTint : Color{1, 1, 1, 1};
    if (lock) lock->SetActive(isLocked);
}

void ChooseAvatarItemView::SetEmblem(int id) { picture->SetSprite(GameResManager::GetClubSprite(id)); }

}
