// Finds the pictures of players: one of the game's own, or one that their social network or a server has.
// Those are fetched, and kept for the next time.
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
    const engine::Assets::Sprite* sprite = nullptr; // one of the game's own
    std::shared_ptr<engine::Texture> texture;       // or one that was fetched, which takes its place
    void ShowOn(engine::Image& image) const;
};

class AvatarCacher : public Singleton<AvatarCacher>, public engine::Entity {
public:
    using Callback = std::function<void(const std::string& userId, const AvatarPicture& avatar)>;

    // Calls back once: at once if the picture is here, or else later. Without any picture it gives the
    // default one.
    void GetPlayerAvatar(const std::string& userId, const std::string& facebookId, int avatarId,
                         const std::string& avatarUrl, Callback callback);
    // For a PlayerInfo, a ClubMember, and whatever else has these fields.
    template <class P> void GetPlayerAvatar(const P& player, Callback callback) {
        GetPlayerAvatar(player.userId, player.facebookId, player.avatarId, player.avatarUrl,
                        std::move(callback));
    }
    void Clear(); // who still waits isn't called back

private:
    void Fetch(const std::string& userId, const std::string& facebookId, const std::string& avatarUrl);
    void OnFetched(const std::string& userId, engine::ImageData image);

    // Both by user id.
    std::list<std::pair<std::string, AvatarPicture>> cache; // the last used first
    std::map<std::string, std::vector<Callback>> waiting;   // for a picture that is being fetched
    int clears = 0;                                         // calls of Clear so far
};

}
