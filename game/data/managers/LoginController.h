// The accounts of others that a player can sign in with.
#pragma once
#include "common/records/ErrorCode.h"
#include "engine/scene/Task.h"
#include "game/core/service/Singleton.h"
#include "game/core/settings/Preferences.h"
#include "game/net/NetAsyncOperation.h"

namespace game {

class LoginController : public Singleton<LoginController> {
public:
    // Who the player is at another provider; empty for guests, and for those who aren't signed in there.
    struct Account {
        std::string id, email;
    };
    static Account AccountAt(ELoginType type);
    static bool HasAccountHere();  // whether this device's guest had one at this address the last time
    static bool HasOneElsewhere(); // on any other
    static bool IsSupport(ELoginType type) {
        return type != ELoginType::AppleId && type != ELoginType::WeChat;
    }

    engine::TaskOf<std::string> LoginToThird(ELoginType type); // the player's id there; empty when it fails
    // As who they are there. Gives why not, or nothing: then the keepers know the player.
    engine::TaskOf<std::optional<LogicException>> LoginToServer(ELoginType type);
    // Joins such an account to the one that plays. Unknow: it has one of its own here, to be signed in to
    // anew.
    engine::TaskOf<EErrorCode> BindTiThird(ELoginType type);
    void LogOutThird(ELoginType type); // the caller then reloads the game
};

}
