#include "engine/net/Http.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace engine;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// Answers each connection's one request with the bytes that the test gives. An empty answer leaves it
// waiting, and so does "keep-alive" whatever is asked next.
class TinyServer {
public:
    explicit TinyServer(std::function<std::string(const std::string&)> answer) : answer(std::move(answer)) {
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
        EXPECT_EQ(listen(listener, 8), 0);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/";
        thread = std::thread([this] { Serve(); });
    }
    ~TinyServer() {
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
        for (int waiting : kept) close(waiting);
    }

    std::string url;

private:
    void Serve() {
        for (int peer; (peer = accept(listener, nullptr, nullptr)) >= 0;) {
            std::string request = Read(peer), bytes = answer(request);
            (void)!write(peer, bytes.data(), bytes.size());
            if (bytes.empty() || bytes.find("keep-alive") != bytes.npos)
                kept.push_back(peer);
            else
                close(peer);
        }
    }
    static std::string Read(int peer) {
        std::string request;
        char buffer[4096];
        while (true) {
            std::size_t end = request.find("\r\n\r\n"), length = request.find("Content-Length: ");
            std::size_t body = length == request.npos ? 0 : std::stoul(request.substr(length + 16));
            if (end != request.npos && request.size() >= end + 4 + body) return request;
            ssize_t size = read(peer, buffer, sizeof buffer);
            if (size <= 0) return request;
            request.append(buffer, std::size_t(size));
        }
    }

    std::function<std::string(const std::string&)> answer;
    int listener = socket(AF_INET, SOCK_STREAM, 0);
    std::vector<int> kept;
    std::thread thread;
};

HttpReply WaitFor(const std::shared_ptr<HttpTransfer>& transfer) {
    while (!transfer->IsDone()) {
        MainThread::RunPosted();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return transfer->Reply();
}

std::string Ok(std::string_view body, std::string_view headers = "") {
    return Concat("HTTP/1.1 200 OK\r\nContent-Length: ", body.size(), "\r\nX-Mark: a b \r\n", headers, "\r\n",
                  body);
}

TEST(Http, PostsAndAnswersOnTheMainThread) {
    std::string seen;
    TinyServer server([&](const std::string& request) {
        seen = request;
        return Ok(std::string_view("r\0ply", 5));
    });
    int calls = 0;
    auto transfer = SendHttp(
        {server.url + "x?y=1", "POST", {{"content-type", "application/json"}, {"X-Empty", ""}}, "{}"},
        [&](const HttpReply& reply) {
            calls++;
            EXPECT_TRUE(MainThread::IsCurrent());
            EXPECT_TRUE(reply.IsOk());
        });
    EXPECT_FALSE(transfer->IsDone());
    HttpReply reply = WaitFor(transfer);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(reply.body, std::string_view("r\0ply", 5));
    EXPECT_EQ(reply.status, 200);
    EXPECT_EQ(reply.Header("x-mark"), "a b");
    EXPECT_EQ(transfer->Progress(), 1);
    EXPECT_EQ(transfer->ReceivedBytes(), 5u);
    EXPECT_THAT(seen, StartsWith("POST /x?y=1 HTTP/1.1\r\n"));
    EXPECT_THAT(seen, HasSubstr("content-type: application/json\r\n"));
    EXPECT_THAT(seen, HasSubstr("X-Empty:"));
    EXPECT_THAT(seen, testing::EndsWith("\r\n\r\n{}"));
}

TEST(Http, AsksForTheSizeOnly) {
    TinyServer server([](const std::string&) { return "HTTP/1.1 200 OK\r\nContent-Length: 1234\r\n\r\n"; });
    EXPECT_EQ(WaitFor(SendHttp({server.url, "HEAD"})).Header("Content-Length"), "1234");
}

TEST(Http, GoesByTheProxyExceptToTheHostsThatAreNamed) {
    TinyServer proxy([](const std::string&) { return Ok("by the proxy"); });
    const auto reaches = [](const char* url = "http://127.0.0.2:1/") {
        return WaitFor(SendHttp({.url = url, .timeout = 1})).IsOk();
    };
    setenv("http_proxy", proxy.url.c_str(), 1);
    for (const char* url :
         {"http://127.0.0.2:1/", "http://[2001:db8::1]:1/", "http://172.32.0.1/", "http://10.example.org"})
        EXPECT_TRUE(reaches(url)) << url;
    EXPECT_FALSE(reaches("http://[fe80::1]:1/")) << "which is in the same network";
    for (const char* name : {"no_proxy", "NO_PROXY"})
        for (const char* hosts : {"example.org,127.0.0.2", "*"}) {
            setenv(name, hosts, 1);
            EXPECT_FALSE(reaches()) << name << "=" << hosts;
            unsetenv(name);
        }
    unsetenv("http_proxy");
}

TEST(Http, TellsKindsOfFailureApart) {
    TinyServer server([](const std::string& request) -> std::string {
        if (request.starts_with("GET /missing")) return "HTTP/1.1 404 No\r\nContent-Length: 4\r\n\r\ngone";
        if (request.starts_with("GET /cut")) return "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf";
        if (request.starts_with("GET /away"))
            return "HTTP/1.1 302 Go\r\nLocation: file:///etc/hostname\r\n\r\n";
        if (request.starts_with("GET /chatty")) {
            std::string headers = "HTTP/1.1 200 OK\r\n";
            for (int i = 0; i < 20'000; i++) headers += "a: b\r\n";
            return headers + "\r\n";
        }
        if (request.starts_with("GET /router"))
            return "HTTP/1.1 302 Go\r\nLocation: //127.0.0.1:1/x\r\nContent-Length: 0\r\n\r\n";
        if (request.starts_with("GET /on"))
            return "HTTP/1.1 302 Go\r\nLocation: missing\r\nContent-Length: 0\r\n\r\n";
        if (request.starts_with("GET /big")) return "HTTP/1.1 200 OK\r\n\r\n" + std::string(2000, 'x');
        return "";
    });
    HttpReply missing = WaitFor(SendHttp({server.url + "missing"}));
    EXPECT_TRUE(missing.isHttpError);
    EXPECT_FALSE(missing.isNetworkError);
    EXPECT_EQ(missing.status, 404);
    EXPECT_EQ(missing.body, "gone");
    EXPECT_EQ(WaitFor(SendHttp({server.url + "on"})).status, 404) << "it may lead on";

    const HttpRequest broken[] = {
        {server.url + "cut"},
        {server.url + "away"},
        {server.url + "chatty"},
        {server.url + "router"},
        {.url = server.url + "big", .sizeLimit = 1999},
        {.url = server.url + "silent", .timeout = 0.05},
        {"file:///etc/hostname"},
        {"http://127.0.0.1:1/"},
        {"not an address"},
    };
    for (const HttpRequest& request : broken) {
        HttpReply reply = WaitFor(SendHttp(request));
        EXPECT_TRUE(reply.isNetworkError) << request.url;
        EXPECT_FALSE(reply.isHttpError) << request.url;
        EXPECT_NE(reply.error, "") << request.url;
    }
    EXPECT_THROW(SendHttp({server.url, "GET", {{"a", "b\r\nc: d"}}}), Fault);
}

TEST(Http, LosesNothingToADeadConnection) {
    TinyServer server([](const std::string& request) {
        return Ok(request.substr(request.find("\r\n\r\n") + 4), "Connection: keep-alive\r\n");
    });
    const auto post = [&](bool mayRepeat, const char* body, double timeout) {
        return WaitFor(SendHttp({.url = server.url,
                                 .method = "POST",
                                 .body = body,
                                 .timeout = timeout,
                                 .mayRepeat = mayRepeat}))
            .body;
    };
    EXPECT_EQ(post(true, "a", 0), "a");
    EXPECT_EQ(post(false, "b", 2), "b") << "at once, on another one";
    EXPECT_EQ(post(true, "c", 10), "c") << "again, once the first is known to be dead";
}

// Such as one that a firewall hides.
TEST(Http, GivesUpOnAServerThatNeverAnswersACall) {
    std::vector<int> sockets;
    for (int i = 0; i < 4; i++) sockets.push_back(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0));
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    const auto place = reinterpret_cast<sockaddr*>(&address);
    ASSERT_EQ(bind(sockets[0], place, size), 0);
    ASSERT_EQ(listen(sockets[0], 0), 0);
    getsockname(sockets[0], place, &size);
    for (int caller : sockets) connect(caller, place, size); // now its queue is full

    const std::string url = Concat("http://127.0.0.1:", ntohs(address.sin_port), "/");
    const auto transfer = SendHttp({.url = url, .timeout = 5});
    const auto latest = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (!transfer->IsDone() && std::chrono::steady_clock::now() < latest) {
        MainThread::RunPosted();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(transfer->Reply().isNetworkError);
    for (int each : sockets) close(each);
}

}
