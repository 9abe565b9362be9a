// The pictures of all players, by user id: one of the game's own, one of their social network, or one from an
// address.
#pragma once
#include "engine/assets/Assets.h"
#include "engine/render/Texture.h"
#include "game/core/service/Singleton.h"

#include <list>

namespace engine {
class Image;
}

namespace game {

struct AvatarPicture {
    const engine::Assets::Sprite* sprite = nullptr; // or
    std::shared_ptr<engine::Texture> texture;       // what was fetched
    void ShowOn(engine::Image& image) const;
};

class AvatarCacher : public Singleton<AvatarCacher>, public engine::Entity {
public:
    using Callback = std::function<void(const std::string& userId, const AvatarPicture& avatar)>;

    // Answers once, at once or later: with the default picture when there is no other.
    void GetPlayerAvatar(const std::string& userId, const std::string& facebookId, int avatarId,
                         const std::string& avatarUrl, Callback callback);
    // A PlayerInfo, a ClubMember: whatever has these fields.
    template <class P> void GetPlayerAvatar(const P& player, Callback callback) {
        GetPlayerAvatar(player.userId, player.facebookId, player.avatarId, player.avatarUrl,
                        std::move(callback));
    }
    void Clear(); // those who still wait get no answer

private:
    void Store(const std::string& userId, engine::ImageData image);

    std::list<std::pair<std::string, AvatarPicture>> cache; // the latest used first
    std::map<std::string, std::vector<Callback>> waiting;
    int epoch = 0; // of Clear
};

}
