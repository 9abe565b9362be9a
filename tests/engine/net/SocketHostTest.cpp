/*
 * Runs a host with an echo service and talks to it through real client sockets. The host makes an
 * Echo for a connection and gives it the function that sends back to that client. Hear plays one
 * client from opening to leaving and returns what it heard, so a test can call it again to see
 * that the host still serves others.
 */
#include "engine/net/SocketHost.h"

#include "engine/base/Log.h"
#include "engine/net/WebSocket.h"
#include "tests/engine/base/WaitUntil.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

class Echo final : public SocketService {
public:
    explicit Echo(SocketHost::SendBytes send) : send(std::move(send)) {}
    void OnMessage(std::string_view data) override {
        // Stands for a service that fails: the connection has to outlive it.
        if (data == "fault") throw std::runtime_error("on purpose");
        send("echo " + std::string(data));
    }

private:
    SocketHost::SendBytes send;
};

class SocketHostTest : public testing::Test {
protected:
    struct Call {
        std::vector<std::string> said; // once it is open
        // "open" counts too, so one message with one echo makes 2.
        std::size_t heard = 1;         // after so many things, the client goes
        const char* path = "/echo";
        HttpHeaders headers = {};
    };
    // What a client hears, from "open" on.
    std::vector<std::string> Hear(const Call& call) const {
        std::vector<std::string> heard;
        // Declared after `heard`, so the socket goes first and its callbacks don't outlive what
        // they write to.
        const auto socket =
            OpenWebSocket(Concat("ws://127.0.0.1:", host.Port(), call.path), call.headers,
                          {.opened = [&] { heard.push_back("open"); },
                           .received = [&](std::string text) { heard.push_back(std::move(text)); },
                           .closed = [&](const std::string&) { heard.push_back("closed"); }});
        // Nothing is sent before the connection has opened or been refused.
        EXPECT_TRUE(WaitUntil([&] { return !heard.empty(); }));
        for (const std::string& each : call.said) socket->SendBytes(each);
        EXPECT_TRUE(WaitUntil([&] { return heard.size() >= call.heard; }));
        return heard;
    }

    static constexpr std::size_t kLargest = 100;
    const SocketHost host{{.path = "/echo", .largestMessage = kLargest},
                          [](SocketHost::SendBytes send) { return std::make_shared<Echo>(std::move(send)); }};
};

TEST_F(SocketHostTest, AnswersEachMessageAlsoAfterAFault) {
    // No valid UTF-8, and with a zero byte, so it arrives unchanged only if treated as bytes.
    const std::string bytes("\0\xff\x80", 3);
    // Three things for three messages: "open" and two echoes, as the fault gets no answer.
    EXPECT_THAT(Hear({.said = {"fault", bytes, "b"}, .heard = 3}),
                ElementsAre("open", "echo " + bytes, "echo b"));
}

TEST_F(SocketHostTest, ClosesWhoSendsTooMuchAndServesTheNext) {
    // One byte more than allowed.
    EXPECT_THAT(Hear({.said = {std::string(kLargest + 1, 'x')}, .heard = 2}), ElementsAre("open", "closed"));
    EXPECT_THAT(Hear({.said = {"still there"}, .heard = 2}), ElementsAre("open", "echo still there"));
}

TEST_F(SocketHostTest, RefusesOtherPathsAndWebPages) {
    EXPECT_THAT(Hear({.path = "/other"}), ElementsAre("closed"));
    // Browsers send an Origin header with the handshakes of web pages, and here its presence is
    // enough to be refused.
    EXPECT_THAT(Hear({.headers = {{"Origin", "http://a.example"}}}), ElementsAre("closed"));
    EXPECT_THAT(Hear({.said = {"still there"}, .heard = 2}), ElementsAre("open", "echo still there"));
}

// The port is taken by the fixture's own host, so the constructor must throw.
TEST_F(SocketHostTest, NeedsAFreePort) { EXPECT_ANY_THROW(SocketHost({.port = host.Port()}, {})); }

}
