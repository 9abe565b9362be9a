/*
 * Signs in again and again with a made-up Apple service that answers at once, and follows how the
 * manager keeps and forgets the account. The service refers to the test's own state and counter,
 * so the test can change its answers and count its dialogues after handing it over.
 */
#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "game/data/managers/SignInWithAppleMgr.h"

#include <gtest/gtest.h>

using namespace game;
using Credential = AppleAuthentication::Credential;

namespace {

// The device's sign-in, which always succeeds.
class Apple final : public AppleAuthentication {
public:
    Apple(Credential& state, int& dialogues) : state(state), dialogues(dialogues) {}
    bool IsSupported() const override { return true; }
    void GetCredentialState(const std::string&, Answer<Credential> answer) override { answer(state, ""); }
    void SignIn(Answer<Account> answer) override {
        dialogues++;
        answer(Account{"001.abc", "Ada", "ada@example.org"}, "");
        // A second answer to the same request mustn't reach the caller, or there would be more
        // answers than tries.
        answer({}, "late"); // which nobody hears
    }
    void QuickSignIn(Answer<Account> answer) override { answer({}, "no"); }

private:
    const Credential& state; // what it says of the account that is known
    int& dialogues;          // how often it has asked the player
};

TEST(AppleSignIn, RemembersTheAccountUntilItIsGone) {
    engine::TempFolder folder;
    engine::Settings::Open(folder / "settings.json");
    SignInWithAppleMgr manager;
    Credential state{};
    int dialogues = 0, answers = 0;
    const auto signIn = [&] {
        // This can be returned only because the service answers before SignInWithApple comes back;
        // false may also mean that no answer came, which the count of answers would show.
        bool result = false;
        manager.SignInWithApple([&](bool isSignedIn) {
            answers++;
            result = isSignedIn;
        });
        return result;
    };
    EXPECT_FALSE(signIn()) << "not on this device";
    AppleAuthentication::Provide(std::make_unique<Apple>(state, dialogues));
    EXPECT_TRUE(signIn());
    EXPECT_EQ(manager.appleId, "Apple_001.abc");
    state = Credential::Authorized;
    // Both are emptied so that the address can only come from what was saved: no dialogue is
    // opened.
    manager.name = "";
    manager.email = "";
    EXPECT_TRUE(signIn());
    EXPECT_EQ(manager.email, "ada@example.org");
    EXPECT_EQ(dialogues, 1) << "the account is known";
    state = Credential::Revoked;
    EXPECT_FALSE(signIn());
    // These two make the manager forget the account: the first try fails, the second asks the
    // player. Revoked above didn't, as the try after it still failed without a dialogue.
    for (const Credential gone : {Credential::NotFound, Credential::Transferred}) {
        state = gone;
        EXPECT_FALSE(signIn());
        EXPECT_TRUE(signIn()) << "anew";
    }
    EXPECT_EQ(dialogues, 3);
    // Four tries before the loop and two in each of its rounds.
    EXPECT_EQ(answers, 8) << "one for each try";
}

}
