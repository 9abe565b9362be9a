// Signing in to the game's server, as a guest or with an account at another provider, such as Facebook.
#pragma once
#include "common/records/ErrorCode.h"
#include "engine/scene/Task.h"
#include "game/core/service/Singleton.h"
#include "game/core/settings/Preferences.h"
#include "game/net/NetAsyncOperation.h"

namespace game {

class LoginController : public Singleton<LoginController> {
public:
    // ---- accounts at other providers
    struct Account {
        std::string id, email;
    };
    static Account AccountAt(ELoginType type); // empty for guests, and for those who aren't signed in there
    static bool IsSupport(ELoginType type) {   // whether windows offer it
        return type != ELoginType::AppleId && type != ELoginType::WeChat;
    }
    engine::TaskOf<std::string> LoginToThird(ELoginType type); // their id there, or nothing
    void LogOutThird(ELoginType type);                         // the caller then restarts the game

    // ---- accounts on game servers
    // Whether this device has signed in to the server before; and whether it has to any other.
    static bool HasAccountHere();
    static bool HasOneElsewhere();
    // Signs in, as who the player is at the provider. Gives the failure, or nothing once the keepers know
    // the player.
    engine::TaskOf<std::optional<LogicException>> LoginToServer(ELoginType type);
    // Joins the account at the provider to the one that plays. Gives Unknow if that belongs to another
    // account on this server: the player can then sign in to that one.
    engine::TaskOf<EErrorCode> BindTiThird(ELoginType type);
};

}
