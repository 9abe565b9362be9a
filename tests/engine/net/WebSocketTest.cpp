#include "engine/net/WebSocket.h"

#include "engine/base/MainThread.h"

#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
namespace net = boost::asio;
namespace beast = boost::beast;

namespace {

// Echoes, one connection after the other. Closes at the text "bye", drops the connection at "break", and is
// out of reach from "tunnel" on. At "flood" it says more than anybody reads at once.
class EchoServer {
public:
    ~EchoServer() {
        isOver = true;
        net::ip::tcp::socket(io).connect(acceptor.local_endpoint());
        thread.join();
    }
    std::string Url() const {
        return "ws://127.0.0.1:" + std::to_string(acceptor.local_endpoint().port()) + "/prod";
    }
    std::string token; // of the last handshake
    static constexpr int kFlood = 64;
    std::atomic<int> sent = 0; // megabytes of the flood

private:
    void Serve() {
        while (true) {
            net::ip::tcp::socket peer = acceptor.accept();
            if (isOver) return;
            try {
                Talk(std::move(peer));
            } catch (const std::exception&) {
            }
        }
    }
    void Talk(net::ip::tcp::socket peer) {
        beast::flat_buffer buffer;
        beast::http::request<beast::http::string_body> request;
        beast::http::read(peer, buffer, request);
        token = std::string(request["X-Token"]) + std::string(request.target());
        beast::websocket::stream<net::ip::tcp::socket> socket(std::move(peer));
        socket.accept(request);
        while (true) {
            beast::flat_buffer frame;
            socket.read(frame);
            const std::string text = beast::buffers_to_string(frame.data());
            if (text == "break") return;
            if (text == "tunnel") {
                while (!isOver) std::this_thread::sleep_for(std::chrono::milliseconds(1));
                return;
            }
            if (text == "flood") {
                for (const std::string megabyte(1 << 20, 'x'); sent < kFlood; ++sent)
                    socket.write(net::buffer(megabyte));
                continue;
            }
            if (text == "bye") return socket.close({beast::websocket::close_code::going_away, "good night"});
            socket.write(net::buffer(text));
        }
    }

    net::io_context io;
    net::ip::tcp::acceptor acceptor{io, {net::ip::address_v4::loopback(), 0}};
    std::atomic<bool> isOver = false;
    std::thread thread{[this] { Serve(); }};
};

class WebSocketTest : public testing::Test {
protected:
    std::unique_ptr<Socket> Open(const std::string& url,
                                 std::chrono::milliseconds patience = std::chrono::seconds(10)) {
        return OpenWebSocket(
            url, {{"X-Token", "secret"}},
            {.opened = [this] { events.push_back("open"); },
             .received = [this](std::string text) { events.push_back(std::move(text)); },
             .closed = [this](const std::string& reason) { events.push_back("closed " + reason); }},
            patience);
    }
    void WaitFor(std::size_t count) {
        while (events.size() < count) {
            MainThread::RunPosted();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    EchoServer server;
    std::vector<std::string> events;
};

TEST_F(WebSocketTest, CarriesFramesInOrder) {
    auto socket = Open(server.Url());
    EXPECT_FALSE(socket->IsOpen());
    socket->Send("too early");
    WaitFor(1);
    EXPECT_TRUE(socket->IsOpen());
    EXPECT_EQ(server.token, "secret/prod");
    const std::string large(2 << 20, 'x');
    for (const std::string& text : {std::string("a"), large, std::string("ä"), std::string("bye")})
        socket->Send(text);
    WaitFor(5);
    EXPECT_THAT(events, ElementsAre("open", "a", large, "ä", "closed 1001 good night"));
    EXPECT_FALSE(socket->IsOpen());
    socket->Send("too late");
}

TEST_F(WebSocketTest, TellsThatItBrokeOrNeverOpened) {
    auto socket = Open(server.Url());
    WaitFor(1);
    socket->Send("break");
    WaitFor(2);
    EXPECT_THAT(events.back(), testing::StartsWith("closed "));
    for (const char* url : {"ws://127.0.0.1:1/", "http://127.0.0.1/", "ws://", "ws://a b/"}) {
        events.clear();
        auto failing = Open(url);
        WaitFor(1);
        EXPECT_THAT(events, ElementsAre(testing::StartsWith("closed "))) << url;
    }
}

TEST_F(WebSocketTest, ClosesWhenNobodyIsThereAnyMore) {
    constexpr std::chrono::milliseconds kPatience(200);
    auto socket = Open(server.Url(), kPatience);
    WaitFor(1);
    std::this_thread::sleep_for(3 * kPatience); // nothing to say
    MainThread::RunPosted();
    EXPECT_TRUE(socket->IsOpen());
    socket->Send("tunnel");
    WaitFor(2);
    EXPECT_FALSE(socket->IsOpen());
    EXPECT_THAT(events, ElementsAre("open", testing::StartsWith("closed ")));
}

TEST_F(WebSocketTest, LetsTheServerWaitWhileNobodyReads) {
    auto socket = Open(server.Url());
    WaitFor(1);
    socket->Send("flood");
    for (int before = -1; before != server.sent || !before;) {
        before = server.sent;
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
    }
    EXPECT_LT(server.sent, EchoServer::kFlood / 2);
    WaitFor(1 + EchoServer::kFlood);
    EXPECT_TRUE(socket->IsOpen());
}

TEST_F(WebSocketTest, IsSilentOnceItHasGone) {
    Open(server.Url()); // before it has connected
    auto socket = Open(server.Url());
    WaitFor(1);
    socket->Send("a");
    socket.reset();
    auto next = Open(server.Url()); // served once the others have closed
    WaitFor(2);
    EXPECT_THAT(events, ElementsAre("open", "open"));
}

}
