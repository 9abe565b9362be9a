/*
 * Sends HTTP requests to small servers on this machine that answer with exactly the bytes a test
 * gives them. SendHttp starts a transfer, the server's thread sees the request and answers, and
 * WaitFor waits until the transfer is done and hands over its reply. Failures come in two kinds
 * that must not be mixed up: an answer with an error status, and the lack of a whole answer. The
 * rest is about proxies and about connections that stay silent.
 */
#include "engine/net/Http.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "tests/engine/base/ChangedVariable.h"
#include "tests/engine/base/WaitUntil.h"
#include "tests/engine/net/TinyServer.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::HasSubstr;

namespace {

// If the wait runs out, the test is marked as failed but goes on with whatever reply there is.
HttpReply WaitFor(const std::shared_ptr<HttpTransfer>& transfer) {
    EXPECT_TRUE(WaitUntil([&] { return transfer->IsDone(); }));
    return transfer->Reply();
}
HttpReply Ask(HttpRequest request) { return WaitFor(SendHttp(std::move(request))); }

// A whole answer, with a header that has blanks around its value.
std::string Ok(std::string_view body, std::string_view headers = "") {
    // The length is that of the view, so zero bytes in the body count too. Extra headers have to
    // bring their own line ends.
    return Concat("HTTP/1.1 200 OK\r\nContent-Length: ", body.size(), "\r\nX-Mark: a b \r\n", headers, "\r\n",
                  body);
}

TEST(Http, SendsWhatItIsGiven) {
    std::string seen;
    const TinyServer server([&](const std::string& request) {
        // Written on the server's thread before it answers, and read by the test only after Ask
        // has returned.
        seen = request;
        return Ok("");
    });
    Ask({server.url + "x?y=1", "POST", {{"content-type", "application/json"}, {"X-Empty", ""}}, "{}"});
    EXPECT_THAT(seen, testing::StartsWith("POST /x?y=1 HTTP/1.1\r\n"));
    EXPECT_THAT(seen, HasSubstr("content-type: application/json\r\n"));
    // A header without a value must still be sent.
    EXPECT_THAT(seen, HasSubstr("X-Empty:"));
    EXPECT_THAT(seen, testing::EndsWith("\r\n\r\n{}"));
}

TEST(Http, AnswersOnceOnTheMainThread) {
    // With its length given, since the zero byte would otherwise end the string after "r".
    const std::string body("r\0ply", 5);
    const TinyServer server([&](const std::string&) { return Ok(body); });
    int calls = 0;
    const auto transfer = SendHttp({server.url}, [&](const HttpReply& reply) {
        calls++;
        EXPECT_TRUE(MainThread::IsCurrent());
        EXPECT_TRUE(reply.IsOk());
    });
    EXPECT_FALSE(transfer->IsDone());
    const HttpReply reply = WaitFor(transfer);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(reply.body, body);
    EXPECT_EQ(reply.status, 200);
    // Names are found whatever their case, and the blanks around the value are gone.
    EXPECT_EQ(reply.Header("x-mark"), "a b");
    EXPECT_EQ(transfer->Progress(), 1);
    EXPECT_EQ(transfer->ReceivedBytes(), 5u);
}

TEST(Http, AsksForTheSizeOnly) {
    // The answer to HEAD names a length but has no body, so the client must not wait for 1234
    // bytes.
    const TinyServer server(
        [](const std::string&) { return "HTTP/1.1 200 OK\r\nContent-Length: 1234\r\n\r\n"; });
    EXPECT_EQ(Ask({server.url, "HEAD"}).Header("Content-Length"), "1234");
}

// Addresses that nobody answers, so that only the proxy can.
TEST(Http, GoesByTheProxyExceptToTheHostsThatAreNamed) {
    const TinyServer proxy([](const std::string&) { return Ok("by the proxy"); });
    // A host that can't be reached costs a second at most.
    const auto isReached = [](const char* url) { return Ask({.url = url, .timeout = 1}).IsOk(); };
    const ChangedVariable byProxy("http_proxy", proxy.url.c_str());
    // Exceptions set on the machine that runs the tests could exempt the very hosts tried here.
    const ChangedVariable noExceptions("no_proxy", nullptr), norHere("NO_PROXY", nullptr);
    constexpr const char* kNobody = "http://127.0.0.2:1/";
    for (const char* url :
         {kNobody, "http://[2001:db8::1]:1/", "http://172.32.0.1/", "http://10.example.org"})
        EXPECT_TRUE(isReached(url)) << url;
    EXPECT_FALSE(isReached("http://[fe80::1]:1/")) << "which is in the same network";
    for (const char* name : {"no_proxy", "NO_PROXY"})
        for (const char* hosts : {"example.org,127.0.0.2", "*"}) {
            // Either spelling has to work, both with a list that names the host and with a star
            // for all hosts.
            const ChangedVariable exceptions(name, hosts);
            EXPECT_FALSE(isReached(kNobody)) << name << "=" << hosts;
        }
}

// Maps paths to faulty or unusual answers. The server is declared after the map, so its thread
// starts when the map is ready and is joined before the map goes.
class BadServerTest : public testing::Test {
protected:
    static std::string WithManyHeaders() {
        std::string answer = "HTTP/1.1 200 OK\r\n";
        // Six bytes each, so 120,000 bytes of headers.
        for (int i = 0; i < 20'000; i++) answer += "a: b\r\n";
        return answer + "\r\n";
    }

    // By path. There is no answer to others.
    const std::map<std::string, std::string> answers{
        {"missing", "HTTP/1.1 404 No\r\nContent-Length: 4\r\n\r\ngone"},
        {"on", "HTTP/1.1 302 Go\r\nLocation: missing\r\nContent-Length: 0\r\n\r\n"},
        {"cut", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf"},
        {"file", "HTTP/1.1 302 Go\r\nLocation: file:///etc/hostname\r\n\r\n"},
        {"elsewhere", "HTTP/1.1 302 Go\r\nLocation: //127.0.0.1:1/x\r\nContent-Length: 0\r\n\r\n"},
        {"chatty", WithManyHeaders()},
        {"large", "HTTP/1.1 200 OK\r\n\r\n" + std::string(2000, 'x')},
    };
    const TinyServer server{[this](const std::string& request) {
        const std::size_t begin = request.find('/') + 1;
        // From "GET /cut HTTP/1.1" this takes "cut". An unknown path gives an empty answer, which
        // leaves the client waiting.
        const auto answer = answers.find(request.substr(begin, request.find(' ', begin) - begin));
        return answer == answers.end() ? "" : answer->second;
    }};
};

TEST_F(BadServerTest, AnHttpErrorHasStatusAndText) {
    const HttpReply reply = Ask({server.url + "missing"});
    EXPECT_TRUE(reply.isHttpError);
    EXPECT_FALSE(reply.isNetworkError);
    EXPECT_EQ(reply.status, 404);
    EXPECT_EQ(reply.body, "gone");
    // The redirect is followed, and the status is that of its goal.
    EXPECT_EQ(Ask({server.url + "on"}).status, 404) << "it may lead on to that";
}

TEST_F(BadServerTest, WhatIsNoWholeAnswerIsANetworkError) {
    // "cut" promises 100 bytes and sends 4, "large" has one byte more than its limit and names no
    // length beforehand, and "silent" is no known path, so only the timeout ends it.
    const HttpRequest requests[] = {
        {server.url + "cut"},
        {server.url + "file"},
        {server.url + "elsewhere"},
        {server.url + "chatty"},
        {.url = server.url + "large", .sizeLimit = 1999},
        {.url = server.url + "silent", .timeout = 0.05},
        {"file:///etc/hostname"},
        {"http://127.0.0.1:1/"}, // where nobody listens
        {"not an address"},
    };
    for (const HttpRequest& request : requests) {
        const HttpReply reply = Ask(request);
        EXPECT_TRUE(reply.isNetworkError) << request.url;
        EXPECT_FALSE(reply.isHttpError) << request.url;
        EXPECT_NE(reply.error, "") << request.url;
    }
}

TEST_F(BadServerTest, AHeaderHasOneLine) {
    // The line break would start a second header, "c: d". The call itself throws, so there is no
    // transfer to wait for.
    EXPECT_THROW(SendHttp({server.url, "GET", {{"a", "b\r\nc: d"}}}), Fault);
}

TEST(Http, LosesNothingToADeadConnection) {
    const TinyServer server([](const std::string& request) { // keeps the connection, but hears no more there
        return Ok(request.substr(request.find("\r\n\r\n") + 4), "Connection: keep-alive\r\n");
    });
    HttpRequest post{.url = server.url, .method = "POST", .body = "a", .mayRepeat = true};
    EXPECT_EQ(Ask(post).body, "a");
    // This one may not be sent twice, so it must not try the connection that was kept: nobody
    // reads there, and its 2 seconds would run out.
    post = {.url = server.url, .method = "POST", .body = "b", .timeout = 2, .mayRepeat = false};
    EXPECT_EQ(Ask(post).body, "b") << "at once, on another connection";
    // This one may try the kept connection first, and needs time to find it dead and repeat
    // itself.
    post = {.url = server.url, .method = "POST", .body = "c", .timeout = 10, .mayRepeat = true};
    EXPECT_EQ(Ask(post).body, "c") << "again, once the first is known to be dead";
}

// As behind a firewall, or when a server has too much to do.
TEST(Http, GivesUpOnAServerThatNeverAnswersACall) {
    const Listener busy(0);
    std::vector<int> callers; // fill its queue
    for (int i = 0; i < 3; i++) {
        // Non-blocking, because connect would itself wait here once the queue is full. Its result
        // doesn't matter.
        callers.push_back(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0));
        connect(callers.back(), reinterpret_cast<const sockaddr*>(&busy.address), sizeof busy.address);
    }
    EXPECT_TRUE(Ask({.url = busy.Url(), .timeout = 5}).isNetworkError);
    for (const int caller : callers) close(caller);
}

}
