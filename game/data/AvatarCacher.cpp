#include "game/data/AvatarCacher.h"

#include "engine/canvas/Image.h"
#include "game/core/providers/SocialNetwork.h"
#include "game/core/service/Module.h"
#include "game/core/util/DownloadImage.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FacebookHelper.h"
#include "game/net/Session.h"

using namespace engine;

namespace game {

void AvatarPicture::ShowOn(Image& image) const {
    if (texture)
        image.SetTexture(texture);
    else if (sprite)
        image.SetSprite(*sprite);
}

void AvatarCacher::GetPlayerAvatar(const std::string& userId, const std::string& facebookId, int avatarId,
                                   const std::string& avatarUrl, Callback callback) {
    constexpr std::size_t kMostFetchedAtOnce = 30; // a server can name any number of pictures
    // -1: the player shows the network's picture. Apple has none.
    const bool isSocial = !facebookId.empty() && avatarId == -1 && !facebookId.starts_with("Apple_");
    const UserInfoKeeper* player = Module<UserInfoKeeper>::Instance();
    if (isSocial && player && player->userId == userId && player->facebookAvatar)
        return callback(userId, {nullptr, player->facebookAvatar});

    // What was fetched serves until the game restarts, also if the player has chosen another picture since.
    const auto cached =
        std::find_if(cache.begin(), cache.end(), [&](const auto& entry) { return entry.first == userId; });
    if (cached != cache.end()) {
        cache.splice(cache.begin(), cache, cached);
        return callback(userId, AvatarPicture(cached->second)); // a copy: the cache may change
    }
    if (!isSocial && avatarUrl.empty())
        return callback(userId, {&GameResManager::GetAvatarSprite(avatarId), {}});

    if (waiting.size() >= kMostFetchedAtOnce && !waiting.contains(userId))
        return callback(userId, {&GameResManager::GetDefaultAvatarSprite(), {}});
    std::vector<Callback>& callbacks = waiting[userId];
    const bool isBeingFetched = !callbacks.empty();
    callbacks.push_back(std::move(callback));
    if (!isBeingFetched) Fetch(userId, isSocial ? facebookId : "", avatarUrl);
}

// From the social network, or if there is no id there, from the address. Any but the network's is on the game
// server, which wants its key.
void AvatarCacher::Fetch(const std::string& userId, const std::string& facebookId,
                         const std::string& avatarUrl) {
    const auto onFetched = [this, userId, before = clears](ImageData image) { // singletons are never freed
        if (before == clears) OnFetched(userId, std::move(image));
    };
    if (!facebookId.empty())
        FacebookHelper::GetFacebookNamePicture(facebookId, {}, onFetched);
    else if (SocialNetwork::Instance().HasPicture(avatarUrl))
        DownloadImage(avatarUrl, onFetched);
    else
        DownloadImage(Session::WithKey(avatarUrl), onFetched);
}

void AvatarCacher::OnFetched(const std::string& userId, ImageData image) {
    constexpr std::size_t kMostKept = 30;
    AvatarPicture avatar{&GameResManager::GetDefaultAvatarSprite(), {}};
    if (!image.IsEmpty()) {
        avatar.texture = std::make_shared<Texture>(std::move(image), Texture::Options{.mipmaps = true});
        if (cache.size() > kMostKept) cache.pop_back();
        cache.emplace_front(userId, avatar);
    }
    const auto asked = waiting.extract(userId); // first, since a callback may ask for it again
    if (asked.empty()) return;
    for (const Callback& callback : asked.mapped()) RunGuarded("avatar", [&] { callback(userId, avatar); });
}

void AvatarCacher::Clear() {
    clears++;
    cache.clear();
    waiting.clear();
}

}
