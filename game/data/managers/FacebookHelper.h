// What the game does with the social network (SocialNetwork): signing in there, finding names and pictures
// of players, invitations and shared links.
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

    static bool isSupported(); // whether there is such a network here
    static bool isLoggedIn() { return !facebookId().empty(); }
    static std::string facebookId(); // the player's id there; empty unless they are signed in
    static void Login(ErrorCallback callback);
    static void Logout();

    // Calls each of them back once, at once or later: with an empty name or picture if there is none.
    static void GetFacebookNamePicture(const std::string& facebookId, NameCallback nameCallback,
                                       AvatarCallback avatarCallback);

    // Lets the player choose whom to invite. Calls back with the ids of those.
    static void InviteFriends(std::function<void(const std::vector<std::string>& ids)> callback);
    static void ShareFriends();      // lets the player share FriendLink
    static std::string FriendLink(); // whoever follows it asks the player to become friends
    static void ShareGame();         // lets the player share GameLink
    static std::string GameLink();
    static void HandleAppLink(); // follows a FriendLink, if one has opened the game

private:
    // What is known of somebody, or still asked for.
    struct FacebookInfo {
        std::string facebookId;
        std::optional<std::string> facebookName;
        std::optional<engine::ImageData> avatarTexture;
        std::vector<NameCallback> nameDelegate; // who waits for the name
        std::vector<AvatarCallback> avatarDelegate;
    };
    using Cache = std::list<FacebookInfo>; // those that were asked for last are at the end

    Cache::iterator Find(const std::string& id);
    void LookUp(const std::string& id);
    void OnFound(const std::string& id, const std::string& json);
    void SetName(const std::string& id, const std::string& name);
    void SetAvatar(const std::string& id, engine::ImageData picture);
    void Forget(const std::string& id); // tells who waits that there is nothing; the next one asks again

    Cache cache;
    engine::Connection covers;
};

}
