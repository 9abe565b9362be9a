#include "game/data/managers/SignInWithAppleMgr.h"

#include "engine/base/Settings.h"
#include "game/core/log/GameLog.h"

using namespace engine;

namespace game {

namespace {

constexpr const char *kUserId = "AppleUserId", *kName = "AppleUserName", *kEmail = "AppleUserEmail";

void Save(const char* key, const std::string& value) {
    Settings::SetString(key, value);
    Settings::Save();
}

}

// Callbacks may hold `this`: a singleton is never freed.

SignInWithAppleMgr::SignInWithAppleMgr() : revoked(AppleAuthentication::revoked.Add([this] { SignOut(); })) {}

void SignInWithAppleMgr::SignOut() {
    appleId.clear();
    Save(kUserId, "");
}

void SignInWithAppleMgr::SignInWithApple(std::function<void(bool)> callback) {
    GameLog::Log("Start sign in with apple");
    SignInCallback(false); // to who still waits
    callbackHandler = std::move(callback);
    appleId.clear();
    AppleAuthentication& service = AppleAuthentication::Instance();
    if (!service.IsSupported()) return SignInCallback(false);
    const std::string known = Settings::GetString(kUserId);
    if (known.empty())
        return service.SignIn([this](auto& account, auto& error) { OnSignedIn(account, error); });
    service.GetCredentialState(known, [this, known](auto& state, const std::string& error) {
        if (state) return OnCredentialState(known, *state);
        GameLog::LogWarning("Error while trying to get credential state " + error);
        SignOut();
        SignInCallback(false);
    });
}

void SignInWithAppleMgr::OnCredentialState(const std::string& userId, AppleAuthentication::Credential state) {
    using enum AppleAuthentication::Credential;
    switch (state) {
    case Authorized:
        return SetupAppleUserInfo(userId, nullptr);
    case Revoked:
        return AppleAuthentication::Instance().QuickSignIn(
            [this](auto& account, auto& error) { OnSignedIn(account, error); });
    case NotFound:
    case Transferred: // the game has another maker now, for whom the player has another id
        SignOut();
        return SignInCallback(false);
    }
}

void SignInWithAppleMgr::OnSignedIn(const std::optional<AppleAuthentication::Account>& account,
                                    const std::string& error) {
    if (account) return SetupAppleUserInfo(account->userId, &*account);
    GameLog::LogWarning("Sign in with Apple failed " + error);
    SignInCallback(false);
}

void SignInWithAppleMgr::SetupAppleUserInfo(const std::string& userId,
                                            const AppleAuthentication::Account* account) {
    appleId = "Apple_" + userId;
    if (account && account->fullName) Settings::SetString(kName, *account->fullName);
    if (account && account->email) Settings::SetString(kEmail, *account->email);
    Save(kUserId, userId);
    name = Settings::GetString(kName);
    email = Settings::GetString(kEmail);
    SignInCallback(true);
}

void SignInWithAppleMgr::SignInCallback(bool isSignedIn) {
    const auto callback = std::exchange(callbackHandler, {});
    if (callback) callback(isSignedIn);
}

}
