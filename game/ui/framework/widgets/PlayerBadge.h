// Who a player is: picture, flag, name, rank and rating, as far as its layout has them.
#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/data/AvatarCacher.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/Wording.h"

#include <optional>

namespace game {

struct PlayerInfo;

// Only the picture, in an image that shows nobody else later: the usual one until the player's own is there.
void ShowAvatar(const PlayerInfo& player, engine::Image& image);

class PlayerBadge final : public View {
public:
    void OnCreate() override;
    // `P`: a PlayerInfo, a ClubMember: whatever has a name, a nation and what AvatarCacher takes.
    template <class P> void SetPlayer(const P& player) {
        userId = player.userId;
        if (name) Wording::Say(*name, [player] { return PlayerName(player); });
        ShowNation(player.nationId);
        ShowUsualAvatar();
        if constexpr (requires { player.eloScore; }) SetRating(player.eloScore);
        SetSubscriptionAvatar(player.avatarId);
        if (avatar)
            AvatarCacher::Instance().GetPlayerAvatar(player, engine::Guarded(this, &PlayerBadge::OnAvatar));
    }
    void SetRank(const std::string& text); // a line below the name
    void SetId(const std::string& id);     // in its place: "ID: 204"
    void SetRating(int eloScore);          // with the badge of its league

private:
    void ShowNation(int nationId);
    void ShowUsualAvatar();                   // until the player's own is there
    void SetSubscriptionAvatar(int avatarId); // those that only subscribers have get a golden frame
    void OnAvatar(const std::string& whose, const AvatarPicture& picture);

    std::string userId;
    std::optional<float> rankBesideFlag; // where the layout has it
    Part<engine::Image> avatar{this, "avatar", Optional}, frame{this, "avatar/frame", Optional},
        nation{this, "nation", Optional}, elo{this, "elo", Optional};
    Part<engine::Text> name{this, "name", Optional}, rank{this, "rank", Optional},
        rating{this, "rating", Optional};
};

}
