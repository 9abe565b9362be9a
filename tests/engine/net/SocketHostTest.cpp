#include "engine/net/SocketHost.h"

#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/net/WebSocket.h"

#include <gmock/gmock.h>
#include <thread>

using namespace engine;
using namespace testing;

namespace {

class Echo final : public SocketService {
public:
    explicit Echo(SocketHost::SendBytes send) : send(std::move(send)) {}
    void OnMessage(std::string_view data) override {
        if (data == "fault") throw std::runtime_error("on purpose");
        send("echo " + std::string(data));
    }

private:
    SocketHost::SendBytes send;
};

class SocketHostTest : public Test {
protected:
    // What a client hears that connects and then says this.
    std::vector<std::string> Hear(const std::vector<std::string>& said, std::size_t count,
                                  const char* path = "/echo", HttpHeaders headers = {}) {
        std::vector<std::string> heard;
        const auto socket =
            OpenWebSocket(Concat("ws://127.0.0.1:", host.Port(), path), std::move(headers),
                          {.opened = [&] { heard.push_back("open"); },
                           .received = [&](std::string text) { heard.push_back(std::move(text)); },
                           .closed = [&](const std::string&) { heard.push_back("closed"); }});
        while (heard.empty()) Wait();
        for (const std::string& each : said) socket->SendBytes(each);
        while (heard.size() < count) Wait();
        return heard;
    }
    static void Wait() {
        MainThread::RunPosted();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

    SocketHost host{{.path = "/echo", .largestMessage = 100},
                    [](SocketHost::SendBytes send) { return std::make_shared<Echo>(std::move(send)); }};
};

TEST_F(SocketHostTest, AnswersProgramsOfThisMachine) {
    const std::string bytes("\0\xff\x80", 3);
    EXPECT_THAT(Hear({"fault", bytes, "b"}, 3), ElementsAre("open", "echo " + bytes, "echo b"));
    EXPECT_THAT(Hear({std::string(101, 'x')}, 2), ElementsAre("open", "closed"));
    EXPECT_THAT(Hear({}, 1, "/other"), ElementsAre("closed"));
    EXPECT_THAT(Hear({}, 1, "/echo", {{"Origin", "http://a.example"}}), ElementsAre("closed"));
    EXPECT_THAT(Hear({"still there"}, 2), ElementsAre("open", "echo still there"));
    EXPECT_ANY_THROW(SocketHost({.port = host.Port()}, {})) << "the port is taken";
}

}
