#include "engine/net/WebSocket.h"

#include "engine/base/MainThread.h"
#include "tests/engine/base/WaitUntil.h"

#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
namespace net = boost::asio;
namespace beast = boost::beast;

namespace {

// Serves one connection after the other, and echoes what it hears but for some words:
//     "bye"     it closes the connection
//     "break"   it drops the connection without a word
//     "tunnel"  it is out of reach from then on
//     "flood"   it says more than anybody reads at once
class EchoServer {
public:
    ~EchoServer() {
        isOver = true;
        net::ip::tcp::socket(io).connect(acceptor.local_endpoint()); // so that Serve goes on, and sees it
        thread.join();
    }
    std::string Url() const {
        return "ws://127.0.0.1:" + std::to_string(acceptor.local_endpoint().port()) + "/prod";
    }

    std::string lastToken, lastPath; // of the last handshake
    static constexpr int kMegabytesOfFlood = 64;
    std::atomic<int> megabytesSent = 0; // of the flood

private:
    using Connection = beast::websocket::stream<net::ip::tcp::socket>;

    void Serve() {
        while (true) {
            net::ip::tcp::socket peer = acceptor.accept();
            if (isOver) return;
            try {
                Connection connection = Accept(std::move(peer));
                while (Answer(connection)) {
                }
            } catch (const std::exception&) { // the client has gone: the next one is served
            }
        }
    }
    Connection Accept(net::ip::tcp::socket peer) {
        beast::flat_buffer buffer;
        beast::http::request<beast::http::string_body> request;
        beast::http::read(peer, buffer, request);
        lastToken = std::string(request["X-Token"]);
        lastPath = std::string(request.target());
        Connection connection(std::move(peer));
        connection.accept(request);
        return connection;
    }
    // Hears one message. False when the connection is to end.
    bool Answer(Connection& connection) {
        beast::flat_buffer frame;
        connection.read(frame);
        const std::string text = beast::buffers_to_string(frame.data());
        if (text == "break") return false;
        if (text == "bye") {
            connection.close({beast::websocket::close_code::going_away, "good night"});
            return false;
        }
        if (text == "tunnel") {
            while (!isOver) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            return false;
        }
        if (text == "flood")
            Flood(connection);
        else
            connection.write(net::buffer(text));
        return true;
    }
    void Flood(Connection& connection) {
        const std::string megabyte(1 << 20, 'x');
        for (; megabytesSent < kMegabytesOfFlood; ++megabytesSent) connection.write(net::buffer(megabyte));
    }

    net::io_context io;
    net::ip::tcp::acceptor acceptor{io, {net::ip::address_v4::loopback(), 0}};
    std::atomic<bool> isOver = false;
    std::thread thread{[this] { Serve(); }}; // last, since it uses the others
};

class WebSocketTest : public testing::Test {
protected:
    // `heard` has what it hears.
    std::unique_ptr<Socket> Open(const std::string& url,
                                 std::chrono::milliseconds patience = std::chrono::seconds(10)) {
        return OpenWebSocket(
            url, {{"X-Token", "secret"}},
            {.opened = [this] { heard.push_back("open"); },
             .received = [this](std::string text) { heard.push_back(std::move(text)); },
             .closed = [this](const std::string& reason) { heard.push_back("closed " + reason); }},
            patience);
    }
    std::unique_ptr<Socket> OpenAndWait(std::chrono::milliseconds patience = std::chrono::seconds(10)) {
        auto socket = Open(server.Url(), patience);
        WaitFor(1);
        return socket;
    }
    void WaitFor(std::size_t count) {
        EXPECT_TRUE(WaitUntil([&] { return heard.size() >= count; }));
    }

    EchoServer server;
    std::vector<std::string> heard;
};

TEST_F(WebSocketTest, CarriesFramesInOrder) {
    auto socket = Open(server.Url());
    EXPECT_FALSE(socket->IsOpen());
    socket->Send("too early");
    WaitFor(1);
    EXPECT_TRUE(socket->IsOpen());
    EXPECT_EQ(server.lastToken, "secret");
    EXPECT_EQ(server.lastPath, "/prod");
    const std::string large(2 << 20, 'x');
    for (const std::string& text : {std::string("a"), large, std::string("ä"), std::string("bye")})
        socket->Send(text);
    WaitFor(5);
    EXPECT_THAT(heard, ElementsAre("open", "a", large, "ä", "closed 1001 good night"));
    EXPECT_FALSE(socket->IsOpen());
    socket->Send("too late");
}

TEST_F(WebSocketTest, TellsThatItBroke) {
    const auto socket = OpenAndWait();
    socket->Send("break");
    WaitFor(2);
    EXPECT_THAT(heard, ElementsAre("open", testing::StartsWith("closed ")));
}

TEST_F(WebSocketTest, TellsThatItNeverOpened) {
    for (const char* url : {"ws://127.0.0.1:1/", "http://127.0.0.1/", "ws://", "ws://a b/"}) {
        heard.clear();
        const auto failing = Open(url);
        WaitFor(1);
        EXPECT_THAT(heard, ElementsAre(testing::StartsWith("closed "))) << url;
    }
}

TEST_F(WebSocketTest, ClosesWhenNobodyIsThereAnyMore) {
    constexpr std::chrono::milliseconds kPatience(200);
    const auto socket = OpenAndWait(kPatience);
    std::this_thread::sleep_for(3 * kPatience); // nothing to say
    MainThread::RunPosted();
    EXPECT_TRUE(socket->IsOpen());
    socket->Send("tunnel");
    WaitFor(2);
    EXPECT_FALSE(socket->IsOpen());
    EXPECT_THAT(heard, ElementsAre("open", testing::StartsWith("closed ")));
}

TEST_F(WebSocketTest, LetsTheServerWaitWhileNobodyReads) {
    const auto socket = OpenAndWait();
    socket->Send("flood");
    int before = 0;
    do { // until it says no more for a while
        before = server.megabytesSent;
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
    } while (before == 0 || before != server.megabytesSent);
    EXPECT_LT(server.megabytesSent, EchoServer::kMegabytesOfFlood / 2);
    WaitFor(1 + EchoServer::kMegabytesOfFlood); // now it is read
    EXPECT_TRUE(socket->IsOpen());
}

TEST_F(WebSocketTest, IsSilentOnceItHasGone) {
    Open(server.Url()); // and gone before it has connected
    auto socket = OpenAndWait();
    socket->Send("a");
    socket.reset();
    auto next = Open(server.Url()); // served once the others have closed
    WaitFor(2);
    EXPECT_THAT(heard, ElementsAre("open", "open"));
}

}
