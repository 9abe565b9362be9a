// The social network by which players invite others and sign in. A port brings it; the desktop has none.
#pragma once
#include "engine/base/Event.h"
#include "game/core/providers/Provided.h"

#include <optional>
#include <string>
#include <vector>

namespace game {

// A port answers on the main thread, and not from within the call. Without one, only Login answers, at once.
class SocialNetwork : public Provided<SocialNetwork> {
public:
    using Error = std::optional<std::string>; // empty if it has worked
    struct Invitation {
        std::string title, message;
    };
    struct Link {
        std::string address, title, description;
        bool inBrowser = false;
    };

    virtual ~SocialNetwork() = default;
    virtual bool IsInitialized() const { return false; }
    virtual void Initialize(std::function<void()> /*done*/) {}
    virtual void ActivateApp() {}
    virtual std::string UserId() const { return ""; } // the player's id there, if they are signed in
    virtual void Login(const std::vector<std::string>& /*permissions*/, std::function<void(Error)> answer) {
        answer("not available");
    }
    virtual void Logout() {}
    // Whether the network itself keeps the picture at this address. A server may have named any other.
    virtual bool HasPicture(const std::string& /*address*/) const { return false; }
    // What the network knows of a player, as JSON.
    virtual void Get(const std::string& /*path*/, std::function<void(Error, const std::string& json)>) {}
    // The ids of those who were invited: none if the player has only closed the dialogue.
    using Invited = std::function<void(Error, const std::vector<std::string>& ids)>;
    virtual void Invite(const Invitation&, Invited) {}
    virtual void Share(const Link&, std::function<void(Error)>) {}
    virtual void FetchAppLink(std::function<void(const std::string& address)>) {} // that opened the game

    static inline engine::Event<bool> covers; // true: its own dialogue covers the game; false: no longer
};

}
