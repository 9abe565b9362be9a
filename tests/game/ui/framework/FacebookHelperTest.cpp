// What the game does with a social network: names and pictures of friends, the sign-in and invitations.
#include "game/data/managers/FacebookHelper.h"

#include "game/core/providers/SocialNetwork.h"
#include "tests/game/api/RouteFixture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace game {

// A network that answers when the test says.
struct FakeNetwork : SocialNetwork {
    bool IsInitialized() const override { return true; }
    std::string UserId() const override { return user; }
    // Answers within the call. An empty `loginError` stands for success.
    void Login(const std::vector<std::string>&, std::function<void(Error)> answer) override {
        answer(loginError);
    }
    // Nothing is answered here. The test calls the stored function when it wants to, so it can
    // look at what happens while a request is still open.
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
    // The network is provided before the module that uses it is created, and the destructor goes
    // the opposite way. SocialNetwork owns the fake; `network` only points to it, and is valid
    // until another one is provided.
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
    void Ask(const std::string& id) { // for the name and picture of this player
        // An empty picture is an answer too and is noted as false, so the length of `hasPicture`
        // tells how many answers came.
        FacebookHelper::GetFacebookNamePicture(
            id, [this](const std::string& name) { names.push_back(name); },
            [this](const engine::ImageData& picture) { hasPicture.push_back(!picture.IsEmpty()); });
    }

    FakeNetwork* network = nullptr; // which FacebookHelper uses
    std::vector<std::string> names; // that were answered
    std::vector<bool> hasPicture;   // each answer about a picture
};

TEST_F(FacebookHelperTest, AsksOnceForEachPlayer) {
    Ask("7");
    // The second question joins the request that is still open. The third, after the answer, is
    // served from what is known, so there is one request for three names.
    Ask("7");
    EXPECT_THAT(network->asked, ElementsAre("/7?fields=id,name,picture.width(120)"));
    EXPECT_THAT(names, IsEmpty());
    ASSERT_EQ(network->answers.size(), 1u);
    network->answers[0]({}, R"({"id":"7","name":"Ada"})");
    Ask("7");
    EXPECT_THAT(names, ElementsAre("Ada", "Ada", "Ada"));
    EXPECT_THAT(hasPicture, ElementsAre(false, false, false));
    EXPECT_EQ(network->asked.size(), 1u);
}

TEST_F(FacebookHelperTest, FailuresAreAnsweredAndTriedAgain) {
    // In each case the caller gets an empty name instead of waiting for ever. The failure isn't
    // remembered: the next round asks for the same player and has to cause a new request.
    const std::pair<SocialNetwork::Error, const char*> failures[] = {
        {"offline", ""},
        {{}, "{"},                         // damaged
        {{}, R"({"id":"8","name":"Bo"})"}, // somebody else
    };
    for (const auto& [error, text] : failures) {
        network->answers.clear();
        names.clear();
        Ask("7");
        ASSERT_EQ(network->answers.size(), 1u);
        network->answers[0](error, text);
        EXPECT_THAT(names, ElementsAre(""));
    }
    EXPECT_THAT(hasPicture, ElementsAre(false, false, false));
}

TEST_F(FacebookHelperTest, ForgetsWhoWasNotAskedForLongest) {
    // Players 0 to 50 fill the memory. Asking for 0 again makes 1 the oldest, so "new" pushes out
    // 1: that is request 52. Then 0 is still known, and 1 needs request 53. None of them has been
    // answered, so open requests count as known too.
    constexpr int kKnown = 51; // at most
    for (int i = 0; i < kKnown; i++) Ask(std::to_string(i));
    Ask("0");
    Ask("new");
    EXPECT_EQ(network->asked.size(), kKnown + 1u);
    Ask("0");
    EXPECT_EQ(network->asked.size(), kKnown + 1u) << "was asked for lately";
    Ask("1");
    EXPECT_EQ(network->asked.size(), kKnown + 2u);
}

TEST_F(FacebookHelperTest, SignsIn) {
    std::vector<std::string> errors;
    const auto signIn = [&] {
        FacebookHelper::Login([&](const std::string& error) { errors.push_back(error); });
    };
    network->loginError = "canceled";
    signIn();
    // The id is set before the second attempt, because the network answers within Login and
    // `facebookId` is expected to follow from it.
    network->user = "f1";
    signIn();
    EXPECT_THAT(errors, ElementsAre("canceled", ""));
    EXPECT_EQ(FacebookHelper::facebookId(), "f1");
}

// ---- invitations: links that players share

class InvitationTest : public FacebookHelperTest {
protected:
    // The server accepts every new friend, so a test only has to count the requests.
    InvitationTest() { ReplyTo("FriendOperation", EErrorCode::None); }

    // The link carries the id of whoever is the player at this moment, so that is set first. The
    // result is empty if nothing was shared.
    std::string ShareAs(const std::string& userId) {
        Player().userId = userId;
        FacebookHelper::ShareFriends();
        return network->shared.empty() ? "" : network->shared.back();
    }
    // Returns how many requests the server gets.
    std::size_t Open(const std::string& link, ELoginType loginType, const std::string& userId) {
        // The link and the player have to be in place before HandleAppLink, as the fake hands over
        // the link at once. Earlier requests are forgotten, so only those caused by this link are
        // counted.
        network->appLink = link;
        Player().loginType = loginType;
        Player().userId = userId;
        received.clear();
        FacebookHelper::HandleAppLink();
        Run();
        return received.size();
    }
};

TEST_F(InvitationTest, MakesFriendsOfWhoeverOpensIt) {
    // The id has a space in it, which must survive being written into an address and read back.
    const std::string link = ShareAs("a b");
    EXPECT_EQ(Open(link, ELoginType::Guest, "a b"), 0u) << "my own";
    EXPECT_EQ(Open(link, ELoginType::Guest, "c"), 1u);
}

TEST_F(InvitationTest, IsKeptUntilTheSignIn) {
    const std::string link = ShareAs("a b");
    // Without a sign-in no request can be made in the player's name, so the id of the inviter is
    // kept with the player.
    EXPECT_EQ(Open(link, ELoginType::None, ""), 0u);
    EXPECT_EQ(Player().addFriendUserId, "a b");
}

TEST_F(InvitationTest, OtherLinksInviteNobody) {
    for (const char* link : {"", "https://x.example/?code=share", "https://facebook.example/?request_ids=5",
                             "https://x.example/?request_ids="}) {
        // A real invitation sends nothing before the sign-in either, so the number of requests
        // alone would prove little. The kept id is what tells the difference.
        EXPECT_EQ(Open(link, ELoginType::None, ""), 0u) << link;
        EXPECT_EQ(Player().addFriendUserId, "") << link;
    }
}

}
