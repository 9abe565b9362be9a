#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class MatchServerTest : public ServerTest {
protected:
    void Send(ConnectionId connection, const char* action) {
        const RequestWrapper request{.action = action, .requestId = 7};
        servers->match.OnReceived(connection, engine::WriteJson(request));
    }
};

TEST_F(MatchServerTest, AnswersWhoIsSignedIn) {
    Open();
    Client client{"device"};
    SignIn(client);
    servers->match.OnOpened(1, "a guess");
    EXPECT_THAT(closed, ElementsAre(1));
    Send(1, "MatchSearch");
    EXPECT_THAT(sent, IsEmpty());

    servers->match.OnOpened(2, client.token);
    Send(2, "MatchSearchCancel");
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(sent[0].connection, 2);
    EXPECT_EQ(sent[0].content.requestId, 7);
    EXPECT_EQ(NetMsgHelper::DecodePayload(sent[0].content.data.value()), R"({"cancelSuccess":true})");
    servers->match.OnReceived(2, "{");
    Send(2, "No such action");
    EXPECT_EQ(sent.size(), 1);
}

TEST_F(MatchServerTest, GivesTheSeatToTheNewestConnection) {
    Open();
    Client client{"device"};
    SignIn(client);
    servers->match.OnOpened(1, client.token);
    servers->match.OnOpened(2, client.token);
    EXPECT_THAT(closed, ElementsAre(1));
    servers->match.OnClosed(1); // late, and of no meaning
    Send(1, "MatchSearch");
    EXPECT_THAT(sent, IsEmpty());
    Send(2, "MatchSearch");
    EXPECT_THAT(sent, ElementsAre(Field(&Frame::connection, 2)));
}

}

}
