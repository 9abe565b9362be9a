// Signs the player in with their Apple account, and remembers that on the device.
#pragma once
#include "engine/base/Event.h"
#include "game/core/providers/AppleAuthentication.h"
#include "game/core/service/Singleton.h"

namespace game {

class SignInWithAppleMgr : public Singleton<SignInWithAppleMgr> {
public:
    SignInWithAppleMgr();

    std::string name, email; // Apple tells them only once, so that they stay on the device after SignOut
    std::string appleId;     // "Apple_" and the id there; empty unless the player is signed in
    void SignInWithApple(std::function<void(bool isSignedIn)> callback); // calls back once
    void SignOut();                                                      // forgets the account

private:
    void OnCredentialState(const std::string& userId, AppleAuthentication::Credential state);
    void OnSignedIn(const std::optional<AppleAuthentication::Account>& account, const std::string& error);
    void SetupAppleUserInfo(const std::string& userId, const AppleAuthentication::Account* account);
    // Answers who waits. An answer to an earlier try serves as well: the device has one account.
    void SignInCallback(bool isSignedIn);

    std::function<void(bool)> callbackHandler;
    engine::Connection revoked;
};

}
