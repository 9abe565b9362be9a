// Signing in with WeChat, against a web service that fails now and then.
#include "engine/assets/Assets.h"
#include "engine/assets/ImageFile.h"
#include "engine/base/Clock.h"
#include "engine/base/TempFolder.h"
#include "engine/base/Worker.h"
#include "engine/net/DirectTransport.h"
#include "engine/scene/World.h"
#include "game/core/providers/WeChatApp.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/WeChatManager.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace game;

namespace {

// The service gives this address with http and ending in 0. The manager is expected to ask with
// https and for 132 instead.
constexpr const char* kPicture = "https://x.example/p/132";

class App final : public WeChatApp {
    void Login(std::function<void(const std::string&, const std::string&)> answer) override {
        // Answers within the call, so Login in the fixture has its code before a frame has run.
        answer("secret-code", "");
    }
};

class WeChatTest : public testing::Test {
protected:
    WeChatTest() {
        Assets::SetFolders({}, folder.path);
        Clock::SetStepped(true);
        Worker::SetSynchronous(true); // pictures are read at once
        // Has to be there before the manager's Login, which gets its code from this app.
        WeChatApp::Provide(std::make_unique<App>());
        Module<UserInfoKeeper>::Create();
        EXPECT_FALSE(manager.emplace().isLoggedIn());
        manager->Login({});
    }
    ~WeChatTest() override {
        Module<UserInfoKeeper>::Destroy();
        Worker::SetSynchronous(false);
        Clock::SetStepped(false);
        Assets::SetFolders({}, writableBefore);
    }

    // The id that the service tells, or "never".
    std::string Refresh(bool hasTokens) {
        // Forgets the id of an earlier call, or the loop below would end before the new task has
        // answered.
        id.reset();
        // The lambda captures nothing and takes what it needs as parameters. A coroutine keeps its
        // parameters, but captures would be gone with the lambda itself once this statement ends.
        StartTask(asker, [](WeChatTest& test, bool hasTokens) -> Task {
            test.id = co_await test.manager->RefreshWechatUserInfo(hasTokens);
        }(*this, hasTokens));
        // At most 300 steps of 0.1, or 30 seconds of stepped time, enough for the pauses between
        // tries without really waiting.
        for (int frame = 0; frame < 300 && !id; frame++) World::RunFrame(0.1f, false);
        return id.value_or("never");
    }
    static bool HasPicture() { return bool(Player().facebookAvatar); }

    // ---- the service
    int failures = 0;                  // of the next requests, so many fail
    bool isExpired = false;            // the token, until it is refreshed
    std::vector<std::string> pictures; // what it gives for the player's picture, one after the other
    int asked = 0, missedPictures = 0;

private:
    HttpReply Answer(const HttpRequest& request) {
        const auto asksFor = [&](const char* what) { return request.url.find(what) != request.url.npos; };
        // Pictures come first, so they neither count in asked nor use up failures, and the tests
        // can count the two kinds of request apart.
        if (request.url == kPicture) return NextPicture();
        asked++;
        if (failures > 0) {
            failures--;
            return {.isHttpError = true, .status = 500};
        }
        if (asksFor("refresh_token")) isExpired = false;
        // Whatever is not the profile is a request for tokens, be it with the code or with the
        // refresh token.
        if (!asksFor("/sns/userinfo?"))
            return {.status = 200, .body = R"({"access_token":"a","refresh_token":"r","openid":"me"})"};
        // An expired token is told with status 200 and an errcode in the body, so the status alone
        // doesn't show it.
        if (isExpired) return {.status = 200, .body = R"({"errcode":40001})"};
        return {.status = 200,
                .body = R"({"openid":"me","nickname":"Ada","headimgurl":"http://x.example/p/0"})"};
    }
    HttpReply NextPicture() {
        if (pictures.empty()) {
            missedPictures++;
            return {.isHttpError = true, .status = 404};
        }
        HttpReply reply{.status = 200, .body = pictures.front()};
        pictures.erase(pictures.begin());
        return reply;
    }

    // Read before the constructor's body sets another folder, so that the destructor can put it
    // back.
    const std::filesystem::path writableBefore = Assets::WritableFolder();
    TempFolder folder;
    DirectTransport web{{.answer = [this](const HttpRequest& request) { return Answer(request); }}};
    struct Asker : Entity {
    } asker;
    std::optional<std::string> id;

protected:
    std::optional<WeChatManager> manager; // made once the folder is set
};

TEST_F(WeChatTest, GetsTheProfileWithFreshTokens) {
    // Three failures leave the last of four tries. After that the profile is refused for the
    // expired token, until a refresh clears isExpired and the profile is asked for again.
    failures = 3;
    isExpired = true;
    EXPECT_EQ(Refresh(false), "me");
    EXPECT_EQ(manager->wechatNickName(), "Ada");
    EXPECT_EQ(manager->avatarUrl(), kPicture);
    // A second manager knows of the sign-in only through what the first has stored.
    EXPECT_TRUE(WeChatManager().isLoggedIn()) << "kept on the device";
}

TEST_F(WeChatTest, TriesSomeTimesForThePicture) {
    EXPECT_EQ(Refresh(false), "me");
    World::RunFrame(0.1f, false);
    EXPECT_EQ(missedPictures, 4) << "then it goes without";
    EXPECT_FALSE(HasPicture());
    // The first body arrives well but can't be read as a picture, which must count as a failed
    // try. The second is a PNG of a single pixel.
    pictures = {"no picture", EncodePng(ImageData{1, 1, {1, 2, 3, 255}})};
    EXPECT_EQ(Refresh(true), "me");
    for (int frame = 0; frame < 3; frame++) World::RunFrame(0.1f, false);
    EXPECT_TRUE(HasPicture());
}

TEST_F(WeChatTest, ForgetsTheAccountWhenNobodyAnswers) {
    EXPECT_EQ(Refresh(false), "me");
    // More than the manager will ever ask, so nothing succeeds from here on. The count starts
    // again because the first sign-in has raised it.
    failures = 1000;
    asked = 0;
    EXPECT_EQ(Refresh(true), "");
    EXPECT_EQ(asked, 8) << "four times for the profile, and for the token";
    EXPECT_FALSE(WeChatManager().isLoggedIn());
}

}
