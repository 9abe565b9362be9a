// Signs in with the Apple account, and remembers it on the device.
#pragma once
#include "engine/base/Event.h"
#include "game/core/providers/AppleAuthentication.h"
#include "game/core/service/Singleton.h"

namespace game {

class SignInWithAppleMgr : public Singleton<SignInWithAppleMgr> {
public:
    SignInWithAppleMgr();

    std::string name, email, appleId; // "Apple_" and the id there; once signed in
    void SignInWithApple(std::function<void(bool isSignedIn)> callback); // answers once
    void SignOut();                                                      // forgets the account

private:
    void OnCredentialState(const std::string& userId, AppleAuthentication::Credential state);
    void OnSignedIn(const std::optional<AppleAuthentication::Account>& account, const std::string& error);
    void SetupAppleUserInfo(const std::string& userId, const AppleAuthentication::Account* account);
    void SignInCallback(bool isSignedIn);

    std::function<void(bool)> callbackHandler;
    engine::Connection revoked;
};

}
