#include "game/data/managers/FacebookHelper.h"

#include "game/core/providers/SocialNetwork.h"
#include "tests/game/api/RouteFixture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace game {
namespace {

// A network that answers when the test says.
struct FakeNetwork : SocialNetwork {
    bool IsInitialized() const override { return true; }
    std::string UserId() const override { return user; }
    void Login(const std::vector<std::string>&, std::function<void(Error)> answer) override {
        answer(loginError);
    }
    void Get(const std::string& path, std::function<void(Error, const std::string&)> answer) override {
        asked.push_back(path);
        answers.push_back(std::move(answer));
    }
    void Share(const Link& link, std::function<void(Error)>) override { shared.push_back(link.address); }
    void FetchAppLink(std::function<void(const std::string&)> answer) override { answer(appLink); }

    std::string user, appLink;
    Error loginError;
    std::vector<std::string> asked, shared;
    std::vector<std::function<void(Error, const std::string&)>> answers;
};

class FacebookHelperTest : public RouteFixture {
protected:
    FacebookHelperTest() {
        auto made = std::make_unique<FakeNetwork>();
        network = made.get();
        SocialNetwork::Provide(std::move(made));
        Module<FacebookHelper>::Create();
    }
    ~FacebookHelperTest() override {
        Module<FacebookHelper>::Destroy();
        SocialNetwork::Provide(nullptr);
    }
    void Ask(const std::string& id) {
        FacebookHelper::GetFacebookNamePicture(
            id, [this](const std::string& name) { names.push_back(name); },
            [this](const engine::ImageData& picture) { pictures += !picture.IsEmpty() ? 100 : 1; });
    }
    FakeNetwork* network = nullptr;
    std::vector<std::string> names;
    int pictures = 0; // 1 for each answer that there is none
};

TEST_F(FacebookHelperTest, AsksOnceForEachPlayer) {
    Ask("7");
    Ask("7");
    EXPECT_THAT(network->asked, ElementsAre("/7?fields=id,name,picture.width(120)"));
    EXPECT_THAT(names, IsEmpty());
    network->answers[0]({}, R"({"id":"7","name":"Ada"})");
    Ask("7");
    EXPECT_THAT(names, ElementsAre("Ada", "Ada", "Ada"));
    EXPECT_EQ(pictures, 3);
    EXPECT_EQ(network->asked.size(), 1u);
}

TEST_F(FacebookHelperTest, FailuresAreAnsweredAndTriedAgain) {
    const std::pair<SocialNetwork::Error, const char*> failures[] = {
        {"offline", ""}, {{}, "{"}, {{}, R"({"id":"8","name":"Bo"})"}};
    for (std::size_t i = 0; i < std::size(failures); i++) {
        Ask("7");
        ASSERT_EQ(network->answers.size(), i + 1);
        network->answers[i](failures[i].first, failures[i].second);
        EXPECT_EQ(names.size(), i + 1);
        EXPECT_EQ(names.back(), "");
    }
    EXPECT_EQ(pictures, 3);
}

TEST_F(FacebookHelperTest, ForgetsWhoWasNotAskedForLongest) {
    for (int i = 0; i < 51; i++) Ask(std::to_string(i));
    Ask("0");
    Ask("new");
    EXPECT_EQ(network->asked.size(), 52u);
    Ask("0");
    EXPECT_EQ(network->asked.size(), 52u);
    Ask("1");
    EXPECT_EQ(network->asked.size(), 53u);
}

TEST_F(FacebookHelperTest, SignsIn) {
    std::vector<std::string> errors;
    const auto signIn = [&] {
        FacebookHelper::Login([&](const std::string& error) { errors.push_back(error); });
    };
    network->loginError = "canceled";
    signIn();
    network->user = "f1";
    signIn();
    EXPECT_THAT(errors, ElementsAre("canceled", ""));
    EXPECT_EQ(FacebookHelper::facebookId(), "f1");
}

TEST_F(FacebookHelperTest, InvitationsMakeFriends) {
    ReplyTo("FriendOperation", EErrorCode::None);
    Player().userId = "a b";
    FacebookHelper::ShareFriends();
    ASSERT_EQ(network->shared.size(), 1u);
    network->appLink = network->shared[0];
    const auto open = [&](ELoginType type, const std::string& me) {
        Player().loginType = type;
        Player().userId = me;
        FacebookHelper::HandleAppLink();
        Run();
        return std::exchange(received, {}).size();
    };
    EXPECT_EQ(open(ELoginType::Guest, "a b"), 0u) << "my own";
    EXPECT_EQ(open(ELoginType::Guest, "c"), 1u);
    EXPECT_EQ(open(ELoginType::None, ""), 0u);
    EXPECT_EQ(Player().addFriendUserId, "a b") << "for later";
    Player().addFriendUserId.clear();
    for (const char* other : {"", "https://x.example/?code=share", "https://facebook.example/?request_ids=5",
                              "https://x.example/?request_ids="}) {
        network->appLink = other;
        EXPECT_EQ(open(ELoginType::None, ""), 0u);
        EXPECT_EQ(Player().addFriendUserId, "");
    }
}

}
}
