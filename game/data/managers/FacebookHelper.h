// The player's social network: signing in there, names and pictures of others, invitations and shared links.
#pragma once
#include "engine/base/Event.h"
#include "engine/render/ImageData.h"

#include <functional>
#include <list>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace game {

class FacebookHelper : public engine::Entity {
public:
    using ErrorCallback = std::function<void(const std::string& error)>; // empty: it has worked
    using NameCallback = std::function<void(const std::string& name)>;
    using AvatarCallback = std::function<void(engine::ImageData picture)>;

    FacebookHelper();

    static bool isSupported(); // else nothing below does anything
    static bool isLoggedIn() { return !facebookId().empty(); }
    static std::string facebookId(); // empty until then
    static void Login(ErrorCallback callback);
    static void Logout();

    // Both answer once; with nothing when there is none to be had.
    static void GetFacebookNamePicture(const std::string& facebookId, NameCallback nameCallback,
                                       AvatarCallback avatarCallback);

    // Answers with the ids of those who were invited.
    static void InviteFriends(std::function<void(const std::vector<std::string>& ids)> callback);
    static void ShareFriends();
    static std::string FriendLink(); // those who follow it ask to become friends
    static void ShareGame();
    static std::string GameLink();
    static void HandleAppLink(); // such a link, if it has opened the game

private:
    struct FacebookInfo {
        std::string facebookId;
        std::optional<std::string> facebookName;
        std::optional<engine::ImageData> avatarTexture;
        std::vector<NameCallback> nameDelegate; // who waits
        std::vector<AvatarCallback> avatarDelegate;
    };
    using Cache = std::list<FacebookInfo>; // the latest asked for last

    Cache::iterator Find(const std::string& id);
    void LookUp(const std::string& id);
    void OnFound(const std::string& id, const std::string& json);
    void SetName(const std::string& id, const std::string& name);
    void SetAvatar(const std::string& id, engine::ImageData picture);
    void Forget(const std::string& id); // it is asked for anew next time

    Cache cache;
    engine::Connection covers;
};

}
