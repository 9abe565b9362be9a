// Guests who bind an account of a social network, leave it, and come back with it.
#include "engine/base/Files.h"
#include "engine/canvas/Text.h"
#include "game/core/providers/AppleAuthentication.h"
#include "game/core/settings/Preferences.h"
#include "game/core/util/LocalizeKey.h"
#include "game/makers/services/TestSocialNetwork.h"
#include "game/net/Session.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;

namespace game {

class AccountsTest : public PlayTest {
protected:
    AccountsTest() : PlayTest(StageServers::Outside::Everybody) {}

    static void BeAtTheNetwork(const char* name) {
        SocialNetwork::Provide(std::make_unique<TestSocialNetwork>(name));
    }
    static void PressFacebook() {
        Notice().SetActive(false); // ExpectTip waits for a new one
        CloseWhatCovers();
        const WindowBase* settings = UIManager::Instance().ShowPopupWindow(EWindow::Setting);
        if (!settings) throw Fault("the settings don't open");
        Press(PartOf(settings->Owner(), "facebook"));
    }
    static void ExpectTip(const char* term) {
        Until([] { return Notice().IsActive(); });
        EXPECT_EQ(Tip(), LocalizeKey::Get(term));
    }
    static void UntilSignedIn() {
        Until([] { return UIManager::Instance().GetTop(); });
        Until([] { return GameFramework::IsLoginSuccess && Shown() == EWindow::MainPage; });
    }
    static void SignInAsGuest() { // after a restart
        Until([] { return UIManager::Instance().GetTop(); });
        Until([] { return Shown() == EWindow::Login && Find("guest").IsActive(); });
        EXPECT_EQ(Preferences::defaultLoginType, ELoginType::None);
        TapTwice("guest");
        UntilSignedIn();
    }
};

TEST_F(AccountsTest, FollowThePlayerToAnotherDevice) {
    UntilSignedIn();
    BeAtTheNetwork("Ada");
    PressFacebook();
    ExpectTip("bind_account_success");
    EXPECT_EQ(Preferences::defaultLoginType, ELoginType::Facebook);
    Until([] { return Player().displayName() == "Ada"; });
    EXPECT_TRUE(std::ranges::any_of(Find("topbar").AllInChildren<Text>(false),
                                    [](const Text* text) { return text->Shown() == "Ada"; }));
    const std::string ada = Player().userId;
    PressFacebook(); // signs out
    SignInAsGuest();
    EXPECT_EQ(Player().userId, ada) << "it is still this device's account";

    // Another device has another key. Its guest has played, too, and begins with the choice of an account.
    ASSERT_TRUE(WriteFile(Assets::WritableFolder() / "player.key", "another device\n"));
    LetHavePlayed(servers->Now(), Session::DeviceId());
    Preferences::defaultLoginType = ELoginType::None;
    GameFramework::ReloadGame();
    SignInAsGuest();
    EXPECT_NE(Player().userId, ada);
    PressFacebook(); // which is hers
    Until([] { return !GameFramework::IsLoginSuccess; });
    UntilSignedIn();
    EXPECT_EQ(Player().userId, ada);
    EXPECT_EQ(Player().loginType, ELoginType::Facebook);
}

TEST_F(AccountsTest, AppleSignsInWhereThereIsOne) {
    class Apple final : public AppleAuthentication {
        bool IsSupported() const override { return true; }
        void SignIn(Answer<Account> answer) override { answer(Account{"001.abc", "Ada"}, ""); }
        void GetCredentialState(const std::string&, Answer<Credential> answer) override {
            answer(Credential::Authorized, "");
        }
        void QuickSignIn(Answer<Account> answer) override { answer(Account{"001.abc"}, ""); }
    };
    UntilSignedIn();
    AppleAuthentication::Provide(std::make_unique<Apple>());
    Preferences::defaultLoginType = ELoginType::None;
    GameFramework::ReloadGame();
    Until([] { return !GameFramework::IsLoginSuccess && UIManager::Instance().GetTop(); });
    Until([] { return Shown() == EWindow::Login && Find("apple").IsActive(); });
    TapTwice("apple");
    Until([] { return Player().loginType == ELoginType::AppleId && !Player().userId.empty(); });
    EXPECT_EQ(Preferences::defaultLoginType, ELoginType::AppleId) << "the next start needs no button";
}

TEST_F(AccountsTest, StayAsTheyAreWhenBindingFails) {
    UntilSignedIn();
    const auto expectGuest = [] {
        EXPECT_EQ(Player().loginType, ELoginType::Guest);
        EXPECT_EQ(Preferences::defaultLoginType, ELoginType::Guest);
    };
    BeAtTheNetwork("Ada");
    servers->transport.isDown = true;
    PressFacebook();
    ExpectTip("bind_account_failed");
    expectGuest();
    servers->transport.isDown = false;
    Player().facebookId = "somebody else";
    PressFacebook();
    ExpectTip("bind_account_failed");
    expectGuest();
    Player().facebookId = "test-Ada"; // the same needs no server
    servers->transport.isDown = true;
    PressFacebook();
    ExpectTip("bind_account_success");
}

}
