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

class App final : public WeChatApp {
    void Login(std::function<void(const std::string&, const std::string&)> answer) override {
        answer("secret-code", "");
    }
};

struct Asker : Entity {};

TEST(WeChat, GetsTheProfileWithFreshTokensAndGivesUpInTheEnd) {
    TempFolder folder;
    const auto before = Assets::WritableFolder();
    Assets::SetFolders({}, folder.path);
    Clock::SetStepped(true);
    WeChatApp::Provide(std::make_unique<App>());
    int failures = 3, asked = 0, noPictures = 0;
    bool isExpired = true;
    std::vector<std::string> pictures; // what is answered where the avatar should be
    DirectTransport web({.answer = [&](const HttpRequest& request) {
        if (request.url == "https://x.example/p/132") {
            HttpReply picture{.isHttpError = pictures.empty(), .status = pictures.empty() ? 404 : 200};
            if (pictures.empty()) return noPictures++, picture;
            picture.body = std::exchange(pictures.front(), "");
            pictures.erase(pictures.begin());
            return picture;
        }
        asked++;
        if (failures-- > 0) return HttpReply{.isHttpError = true, .status = 500};
        HttpReply reply{.status = 200};
        const bool isProfile = request.url.find("/sns/userinfo?") != request.url.npos;
        if (request.url.find("refresh_token") != request.url.npos) isExpired = false;
        reply.body = !isProfile  ? R"({"access_token":"a","refresh_token":"r","openid":"me"})"
                     : isExpired ? R"({"errcode":40001})"
                                 : R"({"openid":"me","nickname":"Ada","headimgurl":"http://x.example/p/0"})";
        return reply;
    }});
    WeChatManager manager;
    EXPECT_FALSE(manager.isLoggedIn());
    manager.Login({});
    Asker asker;
    std::optional<std::string> id;
    const auto refresh = [&](bool direct) {
        id.reset();
        StartTask(asker, [](WeChatManager& manager, std::optional<std::string>& id, bool direct) -> Task {
            id = co_await manager.RefreshWechatUserInfo(direct);
        }(manager, id, direct));
        for (int i = 0; i < 300 && !id; i++) World::RunFrame(0.1f, false);
        return id.value_or("never");
    };
    Worker::SetSynchronous(true);
    Module<UserInfoKeeper>::Create();
    EXPECT_EQ(refresh(false), "me");
    World::RunFrame(0.1f, false);
    EXPECT_EQ(noPictures, 4) << "then it goes without";
    EXPECT_FALSE(Module<UserInfoKeeper>::Instance()->facebookAvatar);
    pictures = {"no picture", EncodePng(ImageData{1, 1, {1, 2, 3, 255}})};
    EXPECT_EQ(refresh(true), "me");
    for (int i = 0; i < 3; i++) World::RunFrame(0.1f, false);
    EXPECT_TRUE(Module<UserInfoKeeper>::Instance()->facebookAvatar);
    Module<UserInfoKeeper>::Destroy();
    Worker::SetSynchronous(false);
    EXPECT_EQ(manager.wechatNickName(), "Ada");
    EXPECT_EQ(manager.avatarUrl(), "https://x.example/p/132");
    EXPECT_TRUE(WeChatManager().isLoggedIn()) << "kept on the device";
    failures = 1000;
    asked = 0;
    EXPECT_EQ(refresh(true), "");
    EXPECT_EQ(asked, 8) << "four times for the profile, and for the token";
    EXPECT_FALSE(WeChatManager().isLoggedIn());
    WeChatApp::Provide(nullptr);
    Clock::SetStepped(false);
    Assets::SetFolders({}, before);
}

}
