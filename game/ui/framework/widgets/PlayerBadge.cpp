/*
 * Each setter fills its part only if the layout has it, so one badge serves many layouts.
 * SetPlayer stores the user id first, because SetRating and OnAvatar compare against it. The usual
 * picture goes in before the player's own is requested, so a badge used again doesn't keep the
 * former face.
 */
#include "game/ui/framework/widgets/PlayerBadge.h"

#include "engine/scene/Layout.h"
#include "game/data/GameResManager.h"
#include "game/data/Halls.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/PerttyManager.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(PlayerBadge)

void ShowAvatar(const PlayerInfo& player, Image& image) {
    image.SetSprite(GameResManager::GetDefaultAvatarSprite());
    const auto show = [&image](const std::string&, const AvatarPicture& picture) { picture.ShowOn(image); };
    AvatarCacher::Instance().GetPlayerAvatar(player, Guarded(&image, show));
}

void PlayerBadge::OnCreate() {
    if (name) ApplyStyle(name->Owner(), "name");
}

// Without a flag the rank moves into its place. Its own x is remembered at the first call, before
// any move: with the flag at 10 and the rank at 50, nation 0 puts the rank at 10, and a later
// nation 7 brings it back to 50.
void PlayerBadge::ShowNation(int nationId) {
    if (!nation) return;
    const bool hasChosen = nationId > 0;
    nation->Owner().SetActive(hasChosen);
    if (hasChosen) nation->SetSprite(GameResManager::GetNationSprite(nationId));
    if (!rank) return;
    RectTransform& place = *rank->Owner().rect;
    const Vec2 now = place.AnchoredPosition();
    if (!rankBesideFlag) rankBesideFlag = now.x;
    const float inPlaceOfFlag = nation->Owner().rect->AnchoredPosition().x;
    place.SetAnchoredPosition({hasChosen ? *rankBesideFlag : inPlaceOfFlag, now.y});
}

void PlayerBadge::ShowUsualAvatar() {
    if (avatar) avatar->SetSprite(GameResManager::GetDefaultAvatarSprite());
}

void PlayerBadge::SetSubscriptionAvatar(int avatarId) {
    constexpr Color kPlain, kGold{1, 0.76f, 0.2f, 1};
    if (frame) frame->color = PerttyManager::IsSpecialAvatar(avatarId) ? kGold : kPlain;
}

void PlayerBadge::SetRank(const std::string& text) {
    if (rank) rank->SetText(text);
}

void PlayerBadge::SetId(const std::string& id) { SetRank("ID: " + id); }

void PlayerBadge::SetRating(int eloScore) {
    // The check for an empty id keeps a badge without a player from matching an own id that is
    // empty too.
    const bool isOwn = !userId.empty() && userId == Player().userId; // who may have kept a higher league
    if (elo)
        elo->SetSprite(isOwn ? GameResManager::GetEloIconById(OwnLeague())
                             : GameResManager::GetEloIcon(eloScore));
    if (rating) rating->SetText(GameUtil::GetEloScoreString(eloScore));
}

void PlayerBadge::OnAvatar(const std::string& whose, const AvatarPicture& picture) {
    // `avatar` needs no check here, since SetPlayer asks for a picture only if that part exists.
    if (whose == userId) picture.ShowOn(*avatar); // a row of a list may show somebody else by now
}

}
