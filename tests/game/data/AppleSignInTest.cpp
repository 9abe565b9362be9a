#include "engine/base/Settings.h"
#include "engine/base/TempFolder.h"
#include "game/data/managers/SignInWithAppleMgr.h"

#include <gtest/gtest.h>

using namespace game;
using Credential = AppleAuthentication::Credential;

namespace {

class Apple final : public AppleAuthentication {
public:
    static inline Credential state;
    static inline int dialogues;
    bool IsSupported() const override { return true; }
    void GetCredentialState(const std::string&, Answer<Credential> answer) override { answer(state, ""); }
    void SignIn(Answer<Account> answer) override {
        dialogues++;
        answer(Account{"001.abc", "Ada", "ada@example.org"}, "");
        answer({}, "late"); // which nobody hears
    }
    void QuickSignIn(Answer<Account> answer) override { answer({}, "no"); }
};

TEST(AppleSignIn, RemembersTheAccountUntilItIsGone) {
    engine::TempFolder folder;
    engine::Settings::Open(folder / "settings.json");
    SignInWithAppleMgr manager;
    int answers = 0;
    const auto signIn = [&] {
        bool result = false;
        manager.SignInWithApple([&](bool isSignedIn) {
            answers++;
            result = isSignedIn;
        });
        return result;
    };
    EXPECT_FALSE(signIn()) << "not on this device";
    AppleAuthentication::Provide(std::make_unique<Apple>());
    EXPECT_TRUE(signIn());
    EXPECT_EQ(manager.appleId, "Apple_001.abc");
    Apple::state = Credential::Authorized;
    manager.name = manager.email = "";
    EXPECT_TRUE(signIn());
    EXPECT_EQ(manager.email, "ada@example.org");
    EXPECT_EQ(Apple::dialogues, 1);
    Apple::state = Credential::Revoked;
    EXPECT_FALSE(signIn());
    for (Credential gone : {Credential::NotFound, Credential::Transferred}) {
        Apple::state = gone;
        EXPECT_FALSE(signIn());
        EXPECT_TRUE(signIn()) << "anew";
    }
    EXPECT_EQ(Apple::dialogues, 3);
    EXPECT_EQ(answers, 8);
}

}
