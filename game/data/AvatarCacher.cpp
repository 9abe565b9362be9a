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
    bool isSocial = !facebookId.empty() && avatarId == -1 && !facebookId.starts_with("Apple_");
    const UserInfoKeeper* player = Module<UserInfoKeeper>::Instance();
    if (isSocial && player && player->userId == userId && player->facebookAvatar)
        return callback(userId, {nullptr, player->facebookAvatar});
    auto cached =
        std::find_if(cache.begin(), cache.end(), [&](auto& entry) { return entry.first == userId; });
    if (cached != cache.end()) {
        cache.splice(cache.begin(), cache, cached);
        return callback(userId, AvatarPicture(cached->second));
    }
    if (!isSocial && avatarUrl.empty())
        return callback(userId, {&GameResManager::GetAvatarSprite(avatarId), {}});

    constexpr std::size_t kMostWaiting = 30; // a server can name any number of pictures
    if (waiting.size() >= kMostWaiting && !waiting.contains(userId))
        return callback(userId, {&GameResManager::GetDefaultAvatarSprite(), {}});
    auto& callbacks = waiting[userId];
    callbacks.push_back(std::move(callback));
    if (callbacks.size() > 1) return; // it is on its way
    auto store = [this, userId, asked = epoch](ImageData image) {
        if (asked == epoch) Store(userId, std::move(image));
    };
    if (isSocial)
        FacebookHelper::GetFacebookNamePicture(facebookId, {}, store);
    else
        DownloadImage(
            SocialNetwork::Instance().HasPicture(avatarUrl) ? avatarUrl : Session::WithKey(avatarUrl), store);
}

void AvatarCacher::Store(const std::string& userId, ImageData image) {
    constexpr std::size_t kMost = 30;
    AvatarPicture avatar{&GameResManager::GetDefaultAvatarSprite(), {}};
    if (!image.IsEmpty()) {
        avatar.texture = std::make_shared<Texture>(std::move(image), Texture::Options{.mipmaps = true});
        if (cache.size() > kMost) cache.pop_back();
        cache.emplace_front(userId, avatar);
    }
    for (Callback& callback : std::exchange(waiting[userId], {}))
        RunGuarded("avatar", [&] { callback(userId, avatar); });
    if (waiting[userId].empty()) waiting.erase(userId);
}

void AvatarCacher::Clear() {
    epoch++;
    cache.clear();
    waiting.clear();
}

}
